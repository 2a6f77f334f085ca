export const useNativeDriver: boolean = false;

export function prefersReducedMotion(): boolean {
  return 'matchMedia' in globalThis && matchMedia('(prefers-reduced-motion: reduce)').matches;
}
