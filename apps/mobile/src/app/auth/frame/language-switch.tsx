import { setLanguage, useLanguage, useTexts, type Language } from '@brivel/core';
import { Icon, Row, sizes, space, Text, Touchable } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { authTexts } from '../auth-texts';

// Each in its own words, so that it is found by someone who can't read the other.
const LANGUAGE_NAMES: Record<Language, string> = { en: 'English', es: 'Español' };

/** Names the language that it switches to. */
export function LanguageSwitch() {
  const t = useTexts(authTexts);
  const other = useLanguage() === 'en' ? 'es' : 'en';
  return (
    <Touchable
      aria-label={LANGUAGE_NAMES[other]}
      accessibilityHint={t.language}
      onPress={() => void setLanguage(other)}
      style={styles.switch}
    >
      <Row gap="xs">
        <Icon name="globe" tone="muted" size={18} />
        <Text variant="label" tone="muted">
          {LANGUAGE_NAMES[other]}
        </Text>
      </Row>
    </Touchable>
  );
}

const styles = StyleSheet.create({
  switch: { minHeight: sizes.touch, justifyContent: 'center', paddingHorizontal: space.md, borderRadius: 12 },
});
