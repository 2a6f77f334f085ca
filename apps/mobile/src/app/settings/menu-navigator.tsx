/*
 * Puts the hosted catalog screens on a native stack without headers.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { screensOf, WITHOUT_HEADER, type MenuRoutes } from '../common';
import { HOSTED_CATALOG_SCREENS } from './hosted-catalog-routes';

/**
 * Created once, outside the component, so that re-rendering keeps the screens mounted.
 */
const Stack = createNativeStackNavigator<MenuRoutes>();

export function MenuNavigator() {
  return (
    <Stack.Navigator screenOptions={WITHOUT_HEADER}>
      {screensOf<MenuRoutes>(Stack, HOSTED_CATALOG_SCREENS)}
    </Stack.Navigator>
  );
}
