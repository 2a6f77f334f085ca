import { defineTexts } from '@brivel/core';

export const employeeContactTexts = defineTexts({
  en: {
    title: 'Get your schedule updates',
    introduction: 'Add your email and phone so we can share your schedule and shift updates.',
    email: 'Email address',
    phone: 'Phone number',
    maySkip: 'You can skip for now. We’ll ask again the next time you sign in until both are provided.',
    save: 'Save contact details',
    saving: 'Saving…',
    skip: 'Skip for now',
    invalid: 'Please enter a valid email address and phone number.',
    stillMissing: 'Please add both your email and phone number.',
    saveFailed: 'Could not save contact details. Please try again.',
  },
  es: {
    title: 'Reciba los avisos de su horario',
    introduction: 'Agregue su correo y su teléfono para que podamos enviarle su horario y los cambios de turno.',
    email: 'Correo electrónico',
    phone: 'Número de teléfono',
    maySkip: 'Puede omitirlo por ahora. Le preguntaremos cada vez que inicie sesión hasta que tengamos ambos datos.',
    save: 'Guardar datos de contacto',
    saving: 'Guardando…',
    skip: 'Omitir por ahora',
    invalid: 'Ingrese un correo electrónico y un número de teléfono válidos.',
    stillMissing: 'Agregue tanto su correo como su número de teléfono.',
    saveFailed: 'No se pudieron guardar los datos de contacto. Inténtelo de nuevo.',
  },
});
