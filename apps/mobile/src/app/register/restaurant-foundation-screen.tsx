import { useStore } from '@brivel/core';
import type { createRegisterKeeper, RestaurantPos, RestaurantPosOptions } from '@brivel/register';
import { makeStyles, useInsets } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useMemo, useState } from 'react';
import { View } from 'react-native';
import { AdminPinGatePrompt, useAppNavigation, type OrderDetailsParams } from '../common';
import { RegisterOfflineWork, RestaurantDeviceStatusCard, useRestaurantDeviceStatus } from '../device-work';
import { NativePosBreakIndicator } from '../workday';
import { SalePinPromptModal } from './sale-pin/sale-pin-prompt-modal';
import type { SaleRegister } from './sale-register';
import { RestaurantPosScreen } from './sale-screen/restaurant-pos-screen';
import type { SaleParts, SaleWorkspace } from './sale-screen/sale-screen-flow';

export type KeptRegister = RestaurantPos & SaleRegister;

export interface RestaurantFoundationScreenProps
  extends
    SaleWorkspace,
    Pick<RestaurantPosOptions, 'allowedCannabisInventory'>,
    Pick<SaleParts, 'bundleProductNeedsSetup'> {
  readonly keeper: ReturnType<typeof createRegisterKeeper<KeptRegister>>;
}

/** The sale screen over its owner's register, with the banners above it and the PIN prompts over it. */
export function RestaurantFoundationScreen({
  keeper,
  bundleProductNeedsSetup,
  allowedCannabisInventory,
  ...workspace
}: RestaurantFoundationScreenProps) {
  const { lockedCannabisRoomType } = workspace;
  const styles = useStyles();
  const insets = useInsets();
  const navigation = useAppNavigation();
  const isFocused = useIsFocused();
  const options = useMemo(
    () => ({ isFocused, lockedCannabisRoomType, allowedCannabisInventory }),
    [isFocused, lockedCannabisRoomType, allowedCannabisInventory],
  );
  const [register] = useState(() => keeper.registerFor(options));
  useEffect(() => {
    register.setOptions(options);
    // The register stays open without its screen, but need not keep asking the service for it.
    return () => register.setOptions({ ...options, isFocused: false });
  }, [register, options]);
  useEffect(() => keeper.show(register), [keeper, register]);

  // The list lies underneath, so that Back leads there.
  const showOrder = (params: OrderDetailsParams) =>
    navigation.navigate('Transactions', { screen: 'OrderDetails', params, initial: false });
  const [parts] = useState<SaleParts>(() => ({
    bundleProductNeedsSetup,
    breakStatus: <NativePosBreakIndicator />,
    deviceStatus: (dense) => <DeviceStatus register={register} dense={dense} />,
    editProduct: (params) => navigation.navigate('Menu', { screen: 'ProductEditor', params }),
    openOrder: (orderId) => showOrder({ orderId }),
    openDeclinedOrder: ({ declineDetail, ...order }) =>
      showOrder({ ...order, declineDetail: declineDetail ?? undefined }),
  }));

  return (
    <View style={[styles.screen, { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }]}>
      <RegisterOfflineWork register={register} />
      <RestaurantPosScreen register={register} parts={parts} isFocused={isFocused} {...workspace} />
      <AdminPinGatePrompt gate={register.adminPinGate} />
      <SalePinPromptModal prompt={register.salePinPrompt} />
    </View>
  );
}

function DeviceStatus({ register, dense }: { readonly register: SaleRegister; readonly dense: boolean }) {
  const isReady = useStore(register, (view) => view.workspaceSession.status === 'ready');
  const status = useRestaurantDeviceStatus(useIsFocused() && isReady);
  return <RestaurantDeviceStatusCard status={status} compact dense={dense} />;
}

const useStyles = makeStyles((theme) => ({ screen: { flex: 1, backgroundColor: theme.bg } }));
