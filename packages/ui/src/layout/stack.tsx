import { View, type FlexStyle, type ViewProps } from 'react-native';
import { makeStyles } from '../look/theme';
import { space, type Space } from '../look/tokens';
import { Text } from '../text/text';

export interface StackProps extends ViewProps {
  readonly gap?: Space | 'none';
  readonly align?: FlexStyle['alignItems'];
  readonly justify?: FlexStyle['justifyContent'];
  /** Takes the room that its siblings leave. */
  readonly grow?: boolean;
}

/** Children one below the other. */
export function Stack({ gap = 'lg', align, justify, grow, style, ...props }: StackProps) {
  const layout = { gap: gap === 'none' ? 0 : space[gap], alignItems: align, justifyContent: justify };
  return <View {...props} style={[layout, grow && { flex: 1 }, style]} />;
}

/** Children side by side. */
export function Row({ gap = 'sm', align = 'center', wrap, style, ...props }: StackProps & { readonly wrap?: boolean }) {
  return (
    <Stack
      {...props}
      gap={gap}
      align={align}
      style={[{ flexDirection: 'row', flexWrap: wrap ? 'wrap' : 'nowrap' }, style]}
    />
  );
}

/** A hairline, with a word in its middle if one is given. */
export function Divider({ label }: { readonly label?: string }) {
  const styles = useStyles();
  return (
    <Row gap="md">
      <View style={styles.line} />
      {label ? (
        <>
          <Text variant="caption" tone="muted">
            {label}
          </Text>
          <View style={styles.line} />
        </>
      ) : null}
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({ line: { flex: 1, height: 1, backgroundColor: theme.border } }));
