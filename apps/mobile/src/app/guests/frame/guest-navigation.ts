import { StackActions } from '@react-navigation/native';
import { useMemo } from 'react';
import { useAppNavigation, type AddGuestParams, type GuestRoutes } from '../../common';

/** Where the guest screens lead. */
export interface GuestNavigation {
  readonly back: () => void;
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
