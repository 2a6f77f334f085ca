import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { createHostedOnlyScreen, WITHOUT_HEADER, type AdminRoutes } from '../common';
import { HOSTED_ADMIN_ROUTES } from './hosted-admin-routes';

const isAdminRoute = (name: string): name is keyof AdminRoutes => Object.hasOwn(HOSTED_ADMIN_ROUTES, name);

const SCREENS = Object.keys(HOSTED_ADMIN_ROUTES)
  .filter(isAdminRoute)
  .map((name) => ({ name, component: createHostedOnlyScreen(HOSTED_ADMIN_ROUTES[name], 'Business administration') }));

const Stack = createNativeStackNavigator<AdminRoutes, 'AdminStack'>();

export function AdminNavigator() {
  return (
    <Stack.Navigator id="AdminStack" screenOptions={WITHOUT_HEADER}>
      {SCREENS.map(({ name, component }) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  );
}
