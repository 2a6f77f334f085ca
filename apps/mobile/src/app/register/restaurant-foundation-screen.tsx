import { useStore } from '@brivel/core';
import type { createRegisterKeeper, RestaurantPos } from '@brivel/register';
import { makeStyles, useInsets } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { AdminPinGatePrompt, useAppNavigation, type OrderDetailsParams } from '../common';
import { RegisterOfflineWork, RestaurantDeviceStatusCard, useRestaurantDeviceStatus } from '../device-work';
import { NativePosBreakIndicator } from '../workday';
import { SalePinPromptModal } from './sale-pin/sale-pin-prompt-modal';
import type { SaleRegister } from './sale-register';
import { RestaurantPosScreen } from './sale-screen/restaurant-pos-screen';
import type { SaleParts, SaleWorkspace } from './sale-screen/sale-screen-flow';

export type KeptRegister = RestaurantPos & SaleRegister;

export interface RestaurantFoundationScreenProps extends SaleWorkspace, Pick<SaleParts, 'bundleProductNeedsSetup'> {
  readonly keeper: ReturnType<typeof createRegisterKeeper<KeptRegister>>;
}

/** The sale screen over its owner's register, with the banners above it and the PIN prompts over it. */
export function RestaurantFoundationScreen({
  keeper,
  bundleProductNeedsSetup,
  workspaceLabel,
}: RestaurantFoundationScreenProps) {
  const styles = useStyles();
  const insets = useInsets();
  const navigation = useAppNavigation();
  const isFocused = useIsFocused();
  const [register] = useState(() => keeper.registerFor({ isFocused }));
  useEffect(() => {
    register.setOptions({ isFocused });
    // The register stays open without its screen, but need not keep asking the service for it.
    return () => register.setOptions({ isFocused: false });
  }, [register, isFocused]);
  useEffect(() => keeper.show(register), [keeper, register]);

  // The list lies underneath, so that Back leads there.
  const showOrder = (params: OrderDetailsParams) =>
    navigation.navigate('Transactions', { screen: 'OrderDetails', params, initial: false });
  const [parts] = useState<SaleParts>(() => ({
    bundleProductNeedsSetup,
    breakStatus: <NativePosBreakIndicator />,
    deviceStatus: <DeviceStatus register={register} />,
    editProduct: (params) => navigation.navigate('Menu', { screen: 'ProductEditor', params }),
    openOrder: (orderId) => showOrder({ orderId }),
    openDeclinedOrder: ({ declineDetail, ...order }) =>
      showOrder({ ...order, declineDetail: declineDetail ?? undefined }),
  }));

  return (
    <View style={[styles.screen, { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right }]}>
      <RegisterOfflineWork register={register} />
      <RestaurantPosScreen register={register} parts={parts} isFocused={isFocused} workspaceLabel={workspaceLabel} />
      <AdminPinGatePrompt gate={register.adminPinGate} />
      <SalePinPromptModal prompt={register.salePinPrompt} />
    </View>
  );
}

function DeviceStatus({ register }: { readonly register: SaleRegister }) {
  const isReady = useStore(register, (view) => view.workspaceSession.status === 'ready');
  const status = useRestaurantDeviceStatus(useIsFocused() && isReady);
  return <RestaurantDeviceStatusCard status={status} compact />;
}

const useStyles = makeStyles((theme) => ({ screen: { flex: 1, backgroundColor: theme.bg } }));
