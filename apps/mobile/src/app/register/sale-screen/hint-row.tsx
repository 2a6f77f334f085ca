/*
 * Draws a tappable strip: a warning sign, a text that takes the spare width, and a chevron. The
 * press handler and the accessibility hint go on to `LinkStrip`.
 */
import { Icon, Text } from '@brivel/ui';
import { LinkStrip } from '../link-strip';

interface HintRowProps {
  readonly text: string;
  readonly accessibilityHint: string;
  readonly onPress: () => void;
}

/** What the cashier should know before they charge. */
export const HintRow = ({ text, ...press }: HintRowProps) => (
  <LinkStrip {...press} isWanting>
    <Icon name="warning" tone="warning" size={18} />
    <Text variant="label" style={{ flex: 1 }}>
      {text}
    </Text>
    <Icon name="chevron-right" tone="muted" size={18} />
  </LinkStrip>
);
