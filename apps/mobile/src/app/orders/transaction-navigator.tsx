import type { UnknownRecord } from '@brivel/core/values';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import {
  createSharedProductionScreen,
  screensOf,
  WITHOUT_HEADER,
  type ScreenTable,
  type TransactionRoutes,
} from '../common';
import { OrderDetailsScreen } from './order-screen/order-details-screen';
import { TransactionsListScreen } from './list/transactions-list-screen';
import { SplitByAmountScreen, SplitByItemScreen } from './split-checks';

const orderPath = ({ orderId }: UnknownRecord) => `/transactions/order/${Number(orderId)}`;

const SCREENS: ScreenTable<TransactionRoutes> = {
  TransactionsList: createSharedProductionScreen(TransactionsListScreen, '/transactions'),
  OrderDetails: createSharedProductionScreen(OrderDetailsScreen, orderPath, {
    // A declined card is tried again on this device's reader.
    nativeHardwareHandoff: (params) => params.paymentDeclined === true || params.autoOpenCardReader === true,
  }),
  SplitByItem: createSharedProductionScreen(SplitByItemScreen, (params) => `${orderPath(params)}/split/item`),
  SplitByAmount: createSharedProductionScreen(SplitByAmountScreen, (params) => `${orderPath(params)}/split/amount`),
};

const Stack = createNativeStackNavigator<TransactionRoutes>();

export function TransactionNavigator() {
  return (
    <Stack.Navigator screenOptions={WITHOUT_HEADER}>{screensOf<TransactionRoutes>(Stack, SCREENS)}</Stack.Navigator>
  );
}
