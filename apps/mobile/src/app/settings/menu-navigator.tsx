import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { WITHOUT_HEADER } from '../navigation/navigator-options';
import { HOSTED_CATALOG_SCREENS } from './hosted-catalog-routes';

const Stack = createNativeStackNavigator();

export function MenuNavigator() {
  return (
    <Stack.Navigator screenOptions={WITHOUT_HEADER}>
      {Object.entries(HOSTED_CATALOG_SCREENS).map(([name, component]) => (
        <Stack.Screen key={name} name={name} component={component} />
      ))}
    </Stack.Navigator>
  );
}
