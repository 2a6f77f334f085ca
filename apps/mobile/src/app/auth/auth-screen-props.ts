import type { NativeStackScreenProps } from '@react-navigation/native-stack';
import type { AuthRoutes } from '../common';

export type AuthScreenProps<Route extends keyof AuthRoutes> = NativeStackScreenProps<AuthRoutes, Route>;
