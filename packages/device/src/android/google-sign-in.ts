import { GoogleSignin } from '@react-native-google-signin/google-signin';
import type { GoogleSignIn } from '../device.types';

export const googleSignIn: GoogleSignIn = {
  configure: async (settings) => GoogleSignin.configure(settings),
  async hasPlayServices(options) {
    await GoogleSignin.hasPlayServices(options);
  },
  async signIn() {
    // Otherwise the last account is taken without a question, and a register is shared. There may be none to forget.
    await GoogleSignin.signOut().catch(() => null);
    if ((await GoogleSignin.signIn()).type !== 'cancelled') return;
    throw Object.assign(new Error('Google sign in was cancelled.'), { code: 'SIGN_IN_CANCELLED' });
  },
  getTokens: () => GoogleSignin.getTokens(),
};
