import type { ParamListBase } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { createHostedOnlyScreen } from '../navigation/hosted-only-screen';
import { WITHOUT_HEADER } from '../navigation/navigator-options';
import { HOSTED_ADMIN_ROUTES } from './hosted-admin-routes';

const SCREENS = Object.entries(HOSTED_ADMIN_ROUTES).map(([name, path]) => ({
  name,
  component: createHostedOnlyScreen(path, 'Business administration'),
}));

const Stack = createNativeStackNavigator<ParamListBase, 'AdminStack'>();

export function AdminNavigator() {
  return (
    <Stack.Navigator id="AdminStack" screenOptions={WITHOUT_HEADER}>
      {SCREENS.map(({ name, component }) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  );
}
