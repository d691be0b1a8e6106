package host;

import com.zephalind.kxengine.KxNative;
import java.lang.invoke.MethodType;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.nio.file.Path;
import java.util.Arrays;

/** Runs a session as if a native did nothing, or as if the engine never gave one of its answers. */
final class Without {
    private Without() {}

    /** Takes the method's name, the session, and what that takes, which begins with the folder of the libraries. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[2], "libkxengine.so").toString());
        System.load(Path.of(arguments[2], "libkxinspect.so").toString());
        Class<?> session = Class.forName(arguments[1]);
        Method method = Arrays.stream(KxNative.class.getDeclaredMethods())
                .filter(candidate -> candidate.getName().equals(arguments[0])).findAny().orElseThrow();
        if (Modifier.isNative(method.getModifiers())) {
            String signature = MethodType.methodType(method.getReturnType(), method.getParameterTypes())
                    .toMethodDescriptorString();
            Inspector.silenceNative(KxNative.class, method.getName(), signature);
        } else {
            Inspector.silenceAnswer(session.getMethod(method.getName(), method.getParameterTypes()));
        }
        session.getMethod("main", String[].class)
                .invoke(null, (Object) Arrays.copyOfRange(arguments, 2, arguments.length));
    }
}
