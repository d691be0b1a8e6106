# Source this: apt-get then deals with Debian's packages for the processor of phones and with their sources, and leaves
# those of this machine as they are. What it needs for that is in the folder $apt.
apt=$(mktemp -d)
trap 'rm -rf "$apt"' EXIT
mkdir -p "$apt"/{sources,lists/partial,archives/partial}
touch "$apt/status"
cat >"$apt/apt.conf" <<END
APT::Architecture "arm64";
APT::Architectures { "arm64"; };
APT::Sandbox::User "root";
Dir::Etc::SourceList "/dev/null";
Dir::Etc::SourceParts "$apt/sources";
Dir::State "$apt";
Dir::State::status "$apt/status";
Dir::Cache "$apt";
END
for list in /etc/apt/sources.list /etc/apt/sources.list.d/*.{list,sources}; do
    [ ! -f "$list" ] || sed -E 's/^deb (.*)/&\ndeb-src \1/; s/^Types:.*/Types: deb deb-src/' "$list" >"$apt/sources/${list##*/}"
done
export APT_CONFIG=$apt/apt.conf
apt-get update -qq || true  # other makers' packages may not be there for this processor
