import { connectivityStore } from '@brivel/core';
import { useEffect, useState } from 'react';
import { createConnectivityWatch } from './connectivity-watch';

/** Watches the connection for as long as the calling view is mounted. */
export function useConnectivity() {
  const [watch] = useState(createConnectivityWatch);
  useEffect(() => watch.start(), [watch]);
  return { checkNow: watch.checkNow, isConnected: connectivityStore.isConnected };
}
