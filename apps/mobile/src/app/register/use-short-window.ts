import { useLayout } from '@brivel/ui';

/** A phone on its side, where headers and footers would leave no room for what is between them. */
export function useShortWindow(): boolean {
  return useLayout().height < 500;
}
