import { StyleSheet, View, type FlexStyle, type ViewProps } from 'react-native';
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
  const placing = [align && alignments[align], justify && { justifyContent: justify }];
  return <View {...props} style={[gaps[gap], placing, grow && layouts.grow, style]} />;
}

/** Children side by side. */
export function Row({ gap = 'sm', align = 'center', wrap, style, ...props }: StackProps & { readonly wrap?: boolean }) {
  return <Stack {...props} gap={gap} align={align} style={[layouts.row, wrap && layouts.wrap, style]} />;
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

// From sheets, because a browser's views work out a loose style anew at every draw.
const layouts = StyleSheet.create({ grow: { flex: 1 }, row: { flexDirection: 'row' }, wrap: { flexWrap: 'wrap' } });
const gaps = StyleSheet.create({
  none: { gap: 0 },
  xs: { gap: space.xs },
  sm: { gap: space.sm },
  md: { gap: space.md },
  lg: { gap: space.lg },
  xl: { gap: space.xl },
  xxl: { gap: space.xxl },
});
const alignments = StyleSheet.create({
  'flex-start': { alignItems: 'flex-start' },
  'flex-end': { alignItems: 'flex-end' },
  center: { alignItems: 'center' },
  stretch: { alignItems: 'stretch' },
  baseline: { alignItems: 'baseline' },
});

const useStyles = makeStyles((theme) => ({ line: { flex: 1, height: 1, backgroundColor: theme.border } }));
