package host;

/** Why a command cannot be done, in one plain sentence for the user. */
class Refusal extends Exception {
    Refusal(String sentence) { super(sentence); }
}
