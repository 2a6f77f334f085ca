import { setLanguage, setNativeTheme, useLanguage, useNativeThemeMode, useTexts } from '@brivel/core';
import { Card, Grid, ListRow, ListSection, Screen, Segmented, Text, toastMessage, useLayout } from '@brivel/ui';
import { useNavigation, type NavigationProp, type ParamListBase } from '@react-navigation/native';
import { ABOVE_TAB_BAR } from '../navigation/navigator-options';
import { UpdateOffer } from '../updates/update-offer';
import { hubTexts } from './settings-texts';

/** The pages that keep this device's register working, by their routes in the settings stack. */
export const RECOVERY_DEVICE_ROUTES = [{ name: 'Account', icon: 'user' }] as const;

/** Each in its own words, so that it is found from the other. */
const LANGUAGES = [
  { value: 'en', label: 'English' },
  { value: 'es', label: 'Español' },
] as const;

export function SettingsHubScreen() {
  const t = useTexts(hubTexts);
  const navigation = useNavigation<NavigationProp<ParamListBase>>();
  const { isTablet } = useLayout();
  const themeMode = useNativeThemeMode();
  const language = useLanguage();

  function chooseAppearance(mode: string): void {
    setNativeTheme(mode).catch(() => toastMessage.errorToastWithClose(t.appearanceNotSaved));
  }

  return (
    <Screen title={t.title} edges={ABOVE_TAB_BAR}>
      <Text tone="muted">{t.intro}</Text>
      <UpdateOffer />
      <ListSection>
        {RECOVERY_DEVICE_ROUTES.map(({ name, icon }) => (
          <ListRow key={name} icon={icon} {...t.pages[name]} onPress={() => navigation.navigate(name)} />
        ))}
      </ListSection>
      <Grid columns={isTablet ? 2 : 1} gap="lg">
        <Card title={t.appearance}>
          <Segmented
            kind="radios"
            aria-label={t.appearance}
            options={[
              { value: 'light', label: t.light, icon: 'sun' },
              { value: 'new', label: t.dark, icon: 'moon' },
            ]}
            value={themeMode}
            onChange={chooseAppearance}
          />
        </Card>
        <Card title={t.language}>
          <Segmented
            kind="radios"
            aria-label={t.language}
            options={LANGUAGES}
            value={language}
            onChange={(chosen) => void setLanguage(chosen)}
          />
        </Card>
      </Grid>
      <Card title={t.movedTitle}>
        <Text>{t.moved}</Text>
        <Text variant="caption" tone="muted">
          {t.movedAdvice}
        </Text>
      </Card>
    </Screen>
  );
}
