import { BrivelLogo, IconButton, Stack, Text, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

export interface BackButtonProps {
  readonly onPress: () => void;
  readonly label?: string;
}

/** Lies over the card's top left corner, beside the header's picture. */
function LoginBackButton({ onPress, label }: BackButtonProps) {
  return (
    <IconButton icon="arrow-left" variant="secondary" label={label ?? 'Back'} onPress={onPress} style={styles.back} />
  );
}

export interface CardHeaderProps {
  readonly title: string;
  readonly lead?: ReactNode;
  /** Stands in the logo's place. */
  readonly picture?: ReactNode;
  readonly back?: BackButtonProps;
}

export function CardHeader({ title, lead, picture, back }: CardHeaderProps) {
  const { isTablet } = useLayout();
  return (
    <View>
      {back && <LoginBackButton {...back} />}
      <Stack gap="md" align="center">
        {picture ?? <BrivelLogo width={isTablet ? 88 : 72} />}
        <Stack gap="xs" style={styles.words}>
          <Text variant="title" align="center">
            {title}
          </Text>
          {lead ? (
            <Text tone="muted" align="center">
              {lead}
            </Text>
          ) : null}
        </Stack>
      </Stack>
    </View>
  );
}

export function Strong({ children }: { readonly children: string }) {
  return (
    <Text bold tone="default">
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  back: { position: 'absolute', top: 0, left: 0, zIndex: 1, borderRadius: 24 },
  words: { alignSelf: 'stretch' },
});
