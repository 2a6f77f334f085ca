/*
 * Hands the given i18next instance to the components below it, for their useTranslation calls.
 */
import type { ReactNode } from 'react';
import { I18nextProvider } from 'react-i18next';
import type { I18n } from './localisation';

export function BrivelI18nProvider({ i18n, children }: { readonly i18n: I18n; readonly children?: ReactNode }) {
  return <I18nextProvider i18n={i18n}>{children}</I18nextProvider>;
}
