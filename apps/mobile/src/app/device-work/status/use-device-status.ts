/*
 * Binds a status flow to a component: it runs while active is true, and its state is returned
 * together with refresh.
 */
import { useEffect } from 'react';
import { useFlow } from '../../common';
import { createDeviceStatusFlow, type DeviceStatusState } from './device-status-flow';

export interface DeviceStatusValue extends DeviceStatusState {
  readonly refresh: () => void;
}

export function useRestaurantDeviceStatus(active = true): DeviceStatusValue {
  const [flow, state] = useFlow(() => createDeviceStatusFlow());
  useEffect(() => (active ? flow.start() : undefined), [flow, active]);
  return { ...state, refresh: flow.refresh };
}
