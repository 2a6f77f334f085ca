import { apiRuntimeConfig, type DemoBusinessType, hasServiceAddress, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { requestDemoSessionActivation, startLocalMobileDemoSession } from '../session/start-demo';

/** Opens the web register's sign-up page, or says where to find it. */
export async function openDemoSignup(businessType: DemoBusinessType): Promise<void> {
  const [webApp = ''] = apiRuntimeConfig.webAppBaseUrl.split('#');
  const host = /^[a-z]+:\/\/([^/:?]+)/i.exec(webApp)?.[1] ?? 'the Brivel website';
  const sayWhere = () => tell('Could not open signup', `Visit ${host} to create your account.`);
  if (!webApp && hasServiceAddress())
    return tell('Could not open signup', 'Leave the demo, and choose “Create workspace” on the sign-in screen.');
  if (!webApp) return sayWhere();
  await device.links.open(`${webApp}#/auth/register?businessType=${businessType.toUpperCase()}`).catch(sayWhere);
}

/** Asks for a business and starts a fresh local demo of it, also when it is the one already shown. */
export async function switchDemoBusiness(): Promise<void> {
  const answer = await device.dialogs.show<DemoBusinessType | 'cancel'>({
    title: 'Which business would you like to demo?',
    buttons: [
      { text: 'Cannabis', answer: 'cannabis' },
      { text: 'Restaurant', answer: 'restaurant' },
      { text: 'Cancel', answer: 'cancel', style: 'cancel' },
    ],
    dismissAnswer: 'cancel',
  });
  if (answer === 'cancel') return;
  try {
    requestDemoSessionActivation(await startLocalMobileDemoSession(answer));
  } catch (error) {
    // The running demo stays as it is, and the button can be pressed again.
    device.log.warn('The demo business could not be switched.', error);
  }
}

export function showDemoResetFailure(error: unknown): Promise<void> {
  return tell('Could not reset demo', errorMessage(error, 'Please try again.'));
}
