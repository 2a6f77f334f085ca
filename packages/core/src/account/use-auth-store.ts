import { useStore } from '../use-store';
import { authStore, type AuthState } from './auth-store';

export function useAuthStore<Selected>(select: (state: AuthState) => Selected): Selected {
  return useStore(authStore, select);
}
