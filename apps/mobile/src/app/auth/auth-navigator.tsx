import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { AuthRoutes } from '../common';
import { DemoAccessScreen } from './demo-access/demo-access-screen';
import { ForgotPasswordScreen } from './forgot-password/forgot-password-screen';
import { LoginScreen } from './login/login-screen';
import { NewBusinessSignupScreen } from './signup/new-business-signup-screen';
import { SignupScreen } from './signup/signup-screen';

const Stack = createNativeStackNavigator<AuthRoutes>();

/** The public screens. None of them leaves the stack: the root replaces it once the account is signed in. */
export function AuthNavigator() {
  return (
    <Stack.Navigator initialRouteName="Login" screenOptions={{ headerShown: false }}>
      <Stack.Screen name="Login" component={LoginScreen} />
      <Stack.Screen name="DemoAccess" component={DemoAccessScreen} />
      <Stack.Screen name="Signup" component={SignupScreen} />
      <Stack.Screen name="NewBusinessSignup" component={NewBusinessSignupScreen} />
      <Stack.Screen name="ForgotPassword" component={ForgotPasswordScreen} />
    </Stack.Navigator>
  );
}
