// Probe.java from C++: calls natives by name, and describes the app's records.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/jni/records/record_fields.h"
#include "tests/jni/app_test.h"

namespace kx {

class ProbeTest : public AppTest {
protected:
    using AnyObject = JavaObject<"java/lang/Object">;

    struct Arguments {
        int32_t number = 0;
        std::optional<std::string> text = "";
        int32_t length = 0;  // of arrays; negative for null
        bool hasObjects = true;
    };

    std::string probe(const std::string& native, const Arguments& arguments) {
        JavaFrame frame(m_env);
        const JavaRecord settings(m_env, m_probe);
        settings.set("number", arguments.number);
        settings.set("text", arguments.text);
        settings.set("length", arguments.length);
        settings.set("hasObjects", arguments.hasObjects);
        return CallJava<std::string>(m_probe, "call", AnyObject{m_app}, native);
    }
    std::string probe(const std::string& native) { return probe(native, Arguments()); }

    std::vector<std::string> nativeNames() { return CallJava<std::vector<std::string>>(m_probe, "names"); }

    std::vector<std::string> constants() { return CallJava<std::vector<std::string>>(m_probe, "constants"); }

    template <typename T>
    Record<T> recordOf(const T& value) {
        const Record<T> record(
            m_env, CallJava<AnyObject>(m_probe, "newRecord", JavaValue<Record<T>>::signature()).object);
        record.fill(value);
        return record;
    }
    template <typename T>
    std::string describe(const Record<T>& record) {
        return CallJava<std::string>(m_probe, "describe", AnyObject{record.object()});
    }

private:
    jobject m_probe = newObject("Probe");
};

}  // namespace kx
