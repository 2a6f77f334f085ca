import type { QueryClient } from '@tanstack/react-query';

/** Every cached query about the workday has a key that begins with this. */
export const WORKDAY_QUERIES = 'mobile-workforce';

/** The queries read again by themselves; nothing waits for that. */
export function invalidateWorkday(queryClient: QueryClient): void {
  void queryClient.invalidateQueries({ queryKey: [WORKDAY_QUERIES] });
}
