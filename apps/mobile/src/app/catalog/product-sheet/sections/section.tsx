import { Icon, makeStyles, Row, sizes, Stack, Text, Touchable } from '@brivel/ui';
import { useState, type ReactNode } from 'react';
import { View } from 'react-native';

interface SectionProps {
  readonly title: string;
  readonly children?: ReactNode;
}

/** The hint stands at the title's end, or under it where the line is too short. */
export function Section({ title, hint, children }: SectionProps & { readonly hint?: ReactNode }) {
  return (
    <Stack gap="sm">
      <Row wrap align="baseline" justify="space-between" style={{ rowGap: 0 }}>
        <Text variant="subheading">{title}</Text>
        {hint}
      </Row>
      {children}
    </Stack>
  );
}

/** For what is seldom needed at the counter: closed until its title is pressed. */
export function CompactProductSection({ title, children }: SectionProps) {
  const styles = useStyles();
  const [isOpen, setOpen] = useState(false);
  return (
    <View style={styles.frame}>
      <Touchable aria-label={title} aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.title}>
        <Text variant="strong">{title}</Text>
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} tone="muted" size={20} />
      </Touchable>
      {isOpen && <View style={styles.content}>{children}</View>}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  frame: { borderRadius: 12, backgroundColor: theme.bg },
  title: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 14,
    borderRadius: 12,
  },
  content: { paddingHorizontal: 14, paddingBottom: 14 },
}));
