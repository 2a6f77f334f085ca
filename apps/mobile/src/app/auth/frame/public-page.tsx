import { Card, Row, Screen, sizes, space, Stack, useLayout } from '@brivel/ui';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { LoginBackground } from './login-background';
import { PublicAuthNav, type PublicTab } from './public-auth-nav';

const TWO_PANES_WIDTH = 1000;
/** The window that the tallest steady card fills, error and all. */
const FULL_WINDOW_HEIGHT = 820;

export interface PublicPageProps {
  /** Null hides the tabs. */
  readonly tab: PublicTab | null;
  /** Above the card, or beside it where there is room. */
  readonly hero: ReactNode;
  /** Below the card, or below the hero where that stands beside it. */
  readonly extras?: ReactNode;
  /** Beside the hero the card is centred, so its fields move whenever it grows. A steady one keeps its top. */
  readonly steady?: boolean;
  readonly children: ReactNode;
}

/** The frame of the two front pages, sign-in and demo. */
export function PublicPage({ tab, hero, extras, steady, children }: PublicPageProps) {
  const { isTablet, isWide, height } = useLayout();
  const keptTop = { alignSelf: 'flex-start', marginTop: Math.max(0, height - FULL_WINDOW_HEIGHT) / 2 } as const;
  const card = (
    <Card raised style={[styles.card, isTablet && styles.tabletCard, isWide && [styles.cardPane, steady && keptTop]]}>
      {children}
    </Card>
  );
  return (
    <Screen width={isWide ? TWO_PANES_WIDTH : 'form'} scroll="hint" background={<LoginBackground />}>
      <Row style={styles.bar}>{tab && <PublicAuthNav current={tab} />}</Row>
      {isWide ? (
        <View style={styles.panes}>
          {card}
          <Stack gap="xxl" grow>
            {hero}
            {extras}
          </Stack>
        </View>
      ) : (
        <Stack justify={isTablet ? 'center' : 'flex-start'} style={styles.column}>
          {hero}
          {card}
          {extras}
        </Stack>
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({
  bar: { minHeight: 54 },
  // Reversed, so that the keyboard and screen readers reach the card first.
  panes: { flexGrow: 1, flexDirection: 'row-reverse', alignItems: 'center', gap: 64 },
  column: { flexGrow: 1 },
  card: { gap: space.lg },
  tabletCard: { padding: space.xxl },
  cardPane: { width: sizes.form },
});
