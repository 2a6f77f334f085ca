import { defineTexts } from '@brivel/core';

export const googleTexts = defineTexts({
  en: {
    button: 'Continue with Google',
    unavailable: 'Google sign in is not available on this device build.',
    noIdToken: 'Google did not return an ID token.',
    noEmail: 'Could not read email from Google.',
    noWorkspace: 'No workspace found for this Google account. Enter your email or mobile and tap Next to continue.',
  },
  es: {
    button: 'Continuar con Google',
    unavailable: 'El acceso con Google no está disponible en esta versión.',
    noIdToken: 'Google no confirmó su identidad.',
    noEmail: 'No se pudo leer su correo de Google.',
    noWorkspace:
      'Esta cuenta de Google no tiene un espacio de trabajo. Escriba su correo o número móvil y toque Siguiente.',
  },
});
