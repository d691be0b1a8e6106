import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import com.zephalind.kxengine.KxNative;
import java.lang.reflect.Array;
import java.lang.reflect.Field;
import java.lang.reflect.InvocationTargetException;
import java.lang.reflect.Method;
import java.lang.reflect.Modifier;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.stream.Stream;

/** Calls any native by its name, with arguments made up from its signature, and says what came of it. */
public class Probe {
    /** What the numbers of a new record hold, so that one that is never set shows. */
    private static final int UNSET = 77;

    /** Every number gets this value, every text this one; arrays have this length, and are null below 0. */
    public int number, length;
    public String text = "";
    public boolean hasObjects = true;

    private static Stream<Method> natives() {
        return Arrays.stream(KxNative.class.getDeclaredMethods()).filter(method -> Modifier.isNative(method.getModifiers()));
    }

    public String[] names() { return natives().map(Method::getName).sorted().toArray(String[]::new); }

    /** The numbers that KX has names for, as "Font.BOLD=1024". */
    public String[] constants() throws ReflectiveOperationException {
        List<String> all = new ArrayList<>();
        for (Class<?> subject : KX.class.getDeclaredClasses()) {
            for (Field field : subject.getDeclaredFields()) {
                if (Modifier.isStatic(field.getModifiers())) {
                    all.add(subject.getSimpleName() + "." + field.getName() + "=" + field.getInt(null));
                }
            }
        }
        return all.toArray(String[]::new);
    }

    /** The native's result, followed by the records that it was given, or what it threw. */
    public String call(Object app, String name) throws ReflectiveOperationException {
        Method method = natives().filter(candidate -> candidate.getName().equals(name)).findAny().orElseThrow();
        List<Object> arguments = new ArrayList<>();
        for (Class<?> type : method.getParameterTypes()) arguments.add(argument(type));
        List<String> answer = new ArrayList<>();
        try {
            Object result = method.invoke(app, arguments.toArray());
            if (method.getReturnType() != void.class) answer.add(text(result));
        } catch (InvocationTargetException failure) {
            return "threw " + failure.getCause();
        }
        for (Object argument : arguments) {
            if (argument == null || !isRecord(argument.getClass())) continue;
            boolean isUntouched = describe(argument).equals(describe(record(argument.getClass())));
            answer.add(isUntouched ? "untouched" : "{" + describe(argument) + "}");
        }
        return String.join(" ", answer);
    }

    private Object argument(Class<?> type) throws ReflectiveOperationException {
        if (type == int.class || type == long.class || type == float.class) return number;
        if (type == boolean.class) return number != 0;
        if (type == String.class) return text;
        if (type.isArray()) return length < 0 ? null : Array.newInstance(type.getComponentType(), length);
        if (!hasObjects) return null;
        return type == Bitmap.class ? Bitmap.createBitmap(3, 2, Bitmap.Config.RGB_565) : record(type);
    }

    private static boolean isRecord(Class<?> type) {
        return type.getName().contains("KX$") || type == android.graphics.Rect.class;
    }

    private static Object record(Class<?> type) throws ReflectiveOperationException {
        Object record = type.getConstructor().newInstance();
        for (Field field : type.getFields()) {
            if (field.getType() == int.class || field.getType() == long.class) field.setInt(record, UNSET);
            if (isRecord(field.getType())) field.set(record, record(field.getType()));
        }
        return record;
    }

    /** From a class's name as JNI spells it in a signature. */
    public Object newRecord(String signature) throws ReflectiveOperationException {
        return record(Class.forName(signature.substring(1, signature.length() - 1).replace('/', '.')));
    }

    /** The fields that are not 0, false or empty, in the order of their declaration. Colors are hexadecimal. */
    public String describe(Object record) throws ReflectiveOperationException {
        List<String> fields = new ArrayList<>();
        for (Field field : record.getClass().getFields()) {
            Object value = field.get(record);
            String shown = isRecord(field.getType()) ? "{" + describe(value) + "}" : text(value);
            if (field.getName().endsWith("Color") && value instanceof Integer) shown = Integer.toHexString((Integer) value);
            if (!List.of("0", "false", "''", "{}", "[]").contains(shown)) fields.add(field.getName() + "=" + shown);
        }
        return String.join(" ", fields);
    }

    private static String text(Object value) {
        if (value instanceof String) return "'" + value + "'";
        if (value instanceof Character) return String.valueOf((int) (Character) value);
        if (value == null || !value.getClass().isArray()) return String.valueOf(value);
        List<String> elements = new ArrayList<>();
        for (int i = 0; i < Array.getLength(value); ++i) elements.add(text(Array.get(value, i)));
        return elements.toString();
    }
}
