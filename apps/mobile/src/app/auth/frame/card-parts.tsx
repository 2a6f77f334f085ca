import { BrivelLogo, IconButton, LinkButton, Notice, Row, Stack, Text, useLayout } from '@brivel/ui';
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

export interface LinkLineProps {
  readonly text: string;
  readonly link: string;
  readonly onPress: () => void;
  readonly disabled?: boolean;
}

/** A muted sentence that ends in a link. */
export function LinkLine({ text, link, onPress, disabled }: LinkLineProps) {
  return (
    <Row gap="xs" justify="center" wrap>
      <Text tone="muted">{text}</Text>
      <LinkButton label={link} onPress={onPress} disabled={disabled} />
    </Row>
  );
}

export function Outcome({ error, message }: { readonly error: string | null; readonly message?: string | null }) {
  return (
    <>
      <Notice kind="error" message={error} />
      <Notice kind="success" message={message} />
    </>
  );
}

export function PoweredBy() {
  return (
    <Row justify="center">
      <Text tone="muted" align="right" style={styles.poweredBy}>
        {'Powered\nby'}
      </Text>
      <BrivelLogo width={44} />
    </Row>
  );
}

const styles = StyleSheet.create({
  back: { position: 'absolute', top: 0, left: 0, zIndex: 1, borderRadius: 24 },
  words: { alignSelf: 'stretch' },
  poweredBy: { fontSize: 12, lineHeight: 14 },
});
