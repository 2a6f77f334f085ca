export { useTranslation } from 'react-i18next';
export { BrivelI18nProvider } from './i18n-provider';
export {
  activeLanguage,
  ensureMobileI18n,
  initMobileI18n,
  LOCALE_STORAGE_KEY,
  resources,
  type I18n,
  type Language,
  type LocaleStorage,
} from './localisation';
export { initWebI18n } from './page-localisation';
