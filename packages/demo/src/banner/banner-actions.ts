import { apiRuntimeConfig, currentTexts, defineTexts, type DemoBusinessType } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { device } from '@brivel/device';
import { requestDemoSessionActivation, startLocalMobileDemoSession } from '../session/start-demo';

const dialogTexts = defineTexts({
  en: {
    ok: 'OK',
    signupFailed: 'Could not open signup',
    visit: (host = 'the Brivel website') => `Visit ${host} to create your account.`,
    whichBusiness: 'Which business would you like to demo?',
    restaurant: 'Restaurant',
    cancel: 'Cancel',
    resetFailed: 'Could not reset demo',
    tryAgain: 'Please try again.',
  },
  es: {
    ok: 'Aceptar',
    signupFailed: 'No se pudo abrir el registro',
    visit: (host = 'el sitio web de Brivel') => `Visite ${host} para crear su cuenta.`,
    whichBusiness: '¿Qué negocio quiere probar?',
    restaurant: 'Restaurante',
    cancel: 'Cancelar',
    resetFailed: 'No se pudo reiniciar la demostración',
    tryAgain: 'Inténtelo de nuevo.',
  },
});

const texts = () => currentTexts(dialogTexts);

async function alert(title: string, message: string): Promise<void> {
  await device.dialogs.show({ title, message, buttons: [{ text: texts().ok, answer: 'ok' }], dismissAnswer: 'ok' });
}

/** Opens the web register's sign-up page, or says where to find it. */
export async function openDemoSignup(businessType: DemoBusinessType): Promise<void> {
  const [webApp = ''] = apiRuntimeConfig.webAppBaseUrl.split('#');
  const host = /^[a-z]+:\/\/([^/:?]+)/i.exec(webApp)?.[1];
  const sayWhere = () => alert(texts().signupFailed, texts().visit(host));
  if (!webApp) return sayWhere();
  await device.links.open(`${webApp}#/auth/register?businessType=${businessType.toUpperCase()}`).catch(sayWhere);
}

/** Asks for a business and starts a fresh local demo of it, also when it is the one already shown. */
export async function switchDemoBusiness(): Promise<void> {
  const answer = await device.dialogs.show<DemoBusinessType | 'cancel'>({
    title: texts().whichBusiness,
    buttons: [
      { text: 'Cannabis', answer: 'cannabis' },
      { text: texts().restaurant, answer: 'restaurant' },
      { text: texts().cancel, answer: 'cancel', style: 'cancel' },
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
  return alert(texts().resetFailed, errorMessage(error, texts().tryAgain));
}
