import { isRecord } from '@brivel/core/values';
import { device } from '@brivel/device';

export type NativeCall<Method extends string> = (method: Method, ...args: unknown[]) => Promise<unknown>;

/** A way to call a native module, or null where the module or one of these methods is absent. */
export function nativeMethods<Method extends string>(
  moduleName: string,
  methods: readonly Method[],
): NativeCall<Method> | null {
  const module = device.nativeModule(moduleName);
  if (!isRecord(module) || methods.some((method) => typeof module[method] !== 'function')) return null;
  return async (method, ...args) => {
    const operation = module[method];
    if (typeof operation !== 'function') throw new Error(`${moduleName} has no ${method}.`);
    return operation.apply(module, args);
  };
}
