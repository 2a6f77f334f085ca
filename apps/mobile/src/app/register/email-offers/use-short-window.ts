import { useLayout } from '@brivel/ui';

/** A phone on its side, where a sheet's header and footer would leave no room for its body. */
export function useShortWindow(): boolean {
  return useLayout().height < 500;
}
