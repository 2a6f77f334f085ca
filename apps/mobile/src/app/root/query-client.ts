import { QueryClient } from '@tanstack/react-query';

export function createQueryClient(): QueryClient {
  // A query runs even when the device reports no network: the local demo needs none.
  return new QueryClient({
    defaultOptions: { queries: { retry: 2, staleTime: 300_000, networkMode: 'offlineFirst' } },
  });
}
