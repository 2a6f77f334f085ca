import { Text, type TextProps } from '@brivel/ui';
import { StyleSheet } from 'react-native';

/** Side remarks on the ticket, where every point of height is wanted for the lines. */
export function FinePrint({ style, ...props }: TextProps) {
  return <Text tone="muted" {...props} style={[styles.fine, style]} />;
}

const styles = StyleSheet.create({ fine: { fontSize: 13, lineHeight: 18 } });
