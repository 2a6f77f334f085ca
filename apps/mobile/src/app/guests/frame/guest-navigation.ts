import { asRecord } from '@brivel/core/values';
import { StackActions } from '@react-navigation/native';
import { useMemo } from 'react';
import { useAppNavigation, type AddGuestParams, type GuestRoutes } from '../../common';

/** Where the guest screens lead. */
export interface GuestNavigation {
  readonly back: () => void;
  /** Out of every screen about a guest who was just deleted. */
  readonly leaveGuest: (guestId: number) => void;
  readonly toForm: (params?: AddGuestParams) => void;
  readonly toDetails: (guestId: number) => void;
  readonly toHistory: (mobile: string) => void;
  readonly toScanner: () => void;
  readonly toOrder: (orderId: number) => void;
  readonly toRegister: () => void;
}

export function useGuestNavigation(): GuestNavigation {
  const navigation = useAppNavigation<GuestRoutes>();
  return useMemo(
    () => ({
      back: () => navigation.goBack(),
      leaveGuest(guestId) {
        const { routes } = navigation.getState();
        const first = routes.findIndex(({ params }) => asRecord(params).guestId === guestId);
        navigation.dispatch(StackActions.pop(routes.length - first));
      },
      toForm(params) {
        // Always a form of its own: one lower in the stack may hold what was typed for someone else.
        if (navigation.getState().routes.at(-1)?.name !== 'AddGuest') {
          navigation.dispatch(StackActions.push('AddGuest', params));
        }
      },
      toDetails: (guestId) => navigation.navigate('GuestDetails', { guestId }),
      toHistory: (mobile) => navigation.navigate('GuestOrderHistory', { mobile }),
      toScanner: () => navigation.navigate('IdScanner'),
      toOrder: (orderId) =>
        navigation.navigate('Transactions', { screen: 'OrderDetails', params: { orderId }, initial: false }),
      toRegister: () => navigation.navigate('POS'),
    }),
    [navigation],
  );
}
