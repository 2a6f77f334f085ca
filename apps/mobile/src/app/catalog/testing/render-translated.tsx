import { BrivelI18nProvider, ensureMobileI18n } from '@brivel/core';
import { render } from '@testing-library/react';
import { StrictMode, type ReactElement } from 'react';

export async function renderTranslated(view: ReactElement) {
  const i18n = await ensureMobileI18n();
  return render(view, {
    wrapper: ({ children }) => (
      <StrictMode>
        <BrivelI18nProvider i18n={i18n}>{children}</BrivelI18nProvider>
      </StrictMode>
    ),
  });
}
