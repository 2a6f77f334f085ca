import type { RldConnection, RldConnectionState } from '@brivel/regulator';
import { Button, makeStyles, Notice, Row, space, Stack, Text, type ButtonProps } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';

export interface SectionProps {
  readonly card: RldConnection;
  readonly state: RldConnectionState;
}

interface CardSectionProps {
  readonly eyebrow?: string;
  readonly title: string;
  readonly text?: string;
  readonly badge?: ReactNode;
  readonly children?: ReactNode;
}

export function CardSection({ eyebrow, title, text, badge, children }: CardSectionProps) {
  return (
    <View role="group" aria-label={title} style={useStyles().section}>
      <Stack gap="xs">
        {eyebrow ? (
          <Row wrap justify="space-between">
            <Text variant="eyebrow" tone="primary">
              {eyebrow}
            </Text>
            {badge}
          </Row>
        ) : null}
        <Text variant="subheading">{title}</Text>
        {text ? <Text tone="muted">{text}</Text> : null}
      </Stack>
      {children}
    </View>
  );
}

/** One of a section's like things: a record, a product type. */
export function Inset({ children }: { readonly children: ReactNode }) {
  return <View style={useStyles().inset}>{children}</View>;
}

/** A step's number in a circle, or the state's letters in a square. */
export function Mark({ text, round }: { readonly text: string; readonly round?: boolean }) {
  const styles = useStyles();
  return (
    <View style={[styles.mark, round && styles.round]}>
      <Text variant="strong" tone="onPrimary">
        {text}
      </Text>
    </View>
  );
}

export function StepHeader({ step, title, description }: Readonly<Record<'step' | 'title' | 'description', string>>) {
  return (
    <Row gap="md" align="flex-start">
      <Mark round text={step} />
      <Stack grow gap="xs">
        <Text variant="subheading">{title}</Text>
        <Text tone="muted">{description}</Text>
      </Stack>
    </Row>
  );
}

export function SummaryGrid({ children }: { readonly children: ReactNode }) {
  const styles = useStyles();
  return <View style={[styles.inset, styles.grid]}>{children}</View>;
}

interface SummaryItemProps {
  readonly label: string;
  readonly value: string | number | null | undefined;
  readonly wide?: boolean;
}

export function SummaryItem({ label, value, wide }: SummaryItemProps) {
  const styles = useStyles();
  return (
    <View style={[styles.item, wide && styles.wide]}>
      <Text variant="eyebrow" tone="muted" style={styles.capitals}>
        {label}
      </Text>
      <Text variant="strong" selectable>
        {value}
      </Text>
    </View>
  );
}

type ActionButtonProps = Omit<ButtonProps, 'variant'> & { readonly variant?: 'primary' | 'ghost' };

export function ActionButton({ variant = 'primary', ...props }: ActionButtonProps) {
  return <Button {...props} variant={variant === 'ghost' ? 'secondary' : 'primary'} style={useStyles().button} />;
}

/** Side by side where they fit, else one below the other. */
export function Actions({ children }: { readonly children: ReactNode }) {
  return (
    <Row wrap align="stretch">
      {children}
    </Row>
  );
}

export function ErrorText({ message }: { readonly message: string | null }) {
  return <Notice kind="error" message={message} />;
}

const useStyles = makeStyles((theme) => ({
  section: { gap: space.md, paddingTop: space.lg, borderTopWidth: 1, borderTopColor: theme.borderLight },
  inset: { gap: space.sm, padding: space.md, borderRadius: theme.radiusLg, backgroundColor: theme.bg },
  mark: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: theme.radiusLg,
    backgroundColor: theme.primary,
  },
  round: { width: 32, height: 32, borderRadius: 16 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 0, rowGap: space.md },
  item: { width: '50%', gap: 2, paddingRight: space.sm },
  wide: { width: '100%' },
  capitals: { textTransform: 'uppercase' },
  button: { flexGrow: 1, maxWidth: '100%' },
}));
