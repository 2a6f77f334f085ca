/*
 * Draws the amber bar of a running demo: badges, business name and remaining time on one side,
 * buttons on the other. It keeps no state, as the time and busy flags come in as props. Reset and
 * exit go back to the caller, whereas signing up and switching the business call the demo library
 * directly.
 */
import {
  DEMO_BANNER_TEXTS,
  demoBadges,
  demoBusinessDisplayName,
  openDemoSignup,
  switchDemoBusiness,
  type MobileDemoSession,
} from '@brivel/demo';
import { Row, sizes, space, Text, Touchable, useLayout } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';

// Not from the theme: a demo must look like one in light and in dark.
const AMBER = '#6b3a0b';
/**
 * The raised amber is the resting ground of the ordinary buttons and the pressed one answers a
 * touch; the pale yellow pair does the same for the prominent button.
 */
const AMBER_RAISED = '#854d16';
const AMBER_PRESSED = '#9a5d1f';
const PALE_YELLOW = '#fde9a8';
const PALE_YELLOW_PRESSED = '#f8d877';
const WHITE = '#ffffff';

export interface DemoStripProps {
  readonly session: MobileDemoSession;
  /**
   * Ready to show; the strip prints it unchanged, so the caller has to keep it up to date.
   */
  readonly timeLeft: string;
  /**
   * Each flag swaps the text of its own button for the busy text, but either of them locks reset,
   * exit and the business switch.
   */
  readonly exiting: boolean;
  readonly resetting: boolean;
  readonly onReset: () => void;
  readonly onExit: () => void;
}

/**
 * The badge text doubles as the React key, so the badges of one session have to differ from each
 * other.
 */
export function DemoStrip({ session, timeLeft, exiting, resetting, onReset, onExit }: DemoStripProps) {
  const { gutter } = useLayout();
  // Each entry is spread into its button, bringing the label and the text. Reset and exit pass
  // `text` again after the spread, and that later value wins; put before the spread, the busy text
  // would never show.
  const { signup, business, reset, exit } = DEMO_BANNER_TEXTS;
  // Reset and exit exclude each other: while one runs, neither can be started, nor can the
  // business be switched. Signing up isn't tied to this flag and stays available.
  const busy = exiting || resetting;
  return (
    <Row wrap role="summary" style={[styles.strip, { paddingHorizontal: gutter }]}>
      <Row style={styles.facts}>
        {demoBadges(session).map((badge) => (
          <View key={badge} style={styles.badge}>
            <Text bold style={styles.badgeText}>
              {badge}
            </Text>
          </View>
        ))}
        <Text variant="label" numberOfLines={1} style={styles.name}>
          {demoBusinessDisplayName(session.businessType)}
        </Text>
        <Text bold tabular style={styles.time}>
          {timeLeft}
        </Text>
      </Row>
      <Row wrap style={styles.buttons}>
        <StripButton {...signup} prominent onPress={() => void openDemoSignup(session.businessType)} />
        {session.runtime === 'local' && (
          <StripButton {...business} disabled={busy} onPress={() => void switchDemoBusiness()} />
        )}
        <StripButton {...reset} text={resetting ? reset.busyText : reset.text} disabled={busy} onPress={onReset} />
        <StripButton {...exit} text={exiting ? exit.busyText : exit.text} disabled={busy} onPress={onExit} />
      </Row>
    </Row>
  );
}

interface StripButtonProps {
  readonly text: string;
  /**
   * Read out in place of the visible text. For reset and exit it stays the same while the text
   * changes to the busy one.
   */
  readonly label: string;
  readonly prominent?: boolean;
  readonly disabled?: boolean;
  readonly onPress: () => void;
}

/**
 * One button of the strip. Without `prominent` it is white on raised amber; with it, amber on pale
 * yellow. Phones get the narrower side padding.
 */
function StripButton({ text, label, prominent, disabled, onPress }: StripButtonProps) {
  const { isTablet } = useLayout();
  // Hover and press share this ground, and it has to follow `prominent` just as the resting colour
  // does.
  const touched = { backgroundColor: prominent ? PALE_YELLOW_PRESSED : AMBER_PRESSED };
  return (
    <Touchable
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      // The strip stays low, and the finger still gets a full target.
      hitSlop={{ top: space.sm, bottom: space.sm, left: space.xs, right: space.xs }}
      style={[styles.button, !isTablet && styles.narrow, { backgroundColor: prominent ? PALE_YELLOW : AMBER_RAISED }]}
      hoverStyle={touched}
      pressStyle={touched}
    >
      <Text variant="label" align="center" style={{ color: prominent ? AMBER : WHITE }}>
        {text}
      </Text>
    </Touchable>
  );
}

/**
 * The grow factors decide who gets the spare width. With 100 points left over on a shared line,
 * the facts take 1000/1001 of them, about 99.9, and the buttons about 0.1.
 */
const styles = StyleSheet.create({
  strip: { rowGap: space.xs, paddingVertical: 6, backgroundColor: AMBER },
  // Beside the buttons the facts take nearly all the spare room; on a line of their own the buttons fill it.
  facts: { flexGrow: 1000, flexShrink: 1 },
  buttons: { flexGrow: 1, flexShrink: 1, gap: space.xs },
  badge: { paddingHorizontal: 6, paddingVertical: 1, borderRadius: 6, backgroundColor: PALE_YELLOW },
  badgeText: { color: AMBER, fontSize: 11, lineHeight: 16 },
  name: { flexShrink: 1, color: WHITE },
  time: { color: PALE_YELLOW, fontSize: 12 },
  button: {
    flexGrow: 1,
    minWidth: sizes.touch,
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 10,
    borderRadius: 8,
    outlineColor: WHITE,
  },
  // All four on one line of the smallest phone, or the register has no room left for its products.
  narrow: { paddingHorizontal: 6 },
});
