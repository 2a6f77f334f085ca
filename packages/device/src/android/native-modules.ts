import { requireOptionalNativeModule } from 'expo';
import { NativeModules } from 'react-native';

/** The app's own modules may be written for Expo or for plain React Native. */
export const nativeModule = (name: string): unknown =>
  requireOptionalNativeModule<unknown>(name) ?? NativeModules[name] ?? null;

/** One operation of a native module, or null when the module or the operation is absent. */
export function nativeOperation(moduleName: string, name: string): ((...args: unknown[]) => Promise<unknown>) | null {
  const module = nativeModule(moduleName);
  const operation: unknown = typeof module === 'object' && module !== null ? Reflect.get(module, name) : null;
  return typeof operation === 'function' ? async (...args) => operation.apply(module, args) : null;
}
