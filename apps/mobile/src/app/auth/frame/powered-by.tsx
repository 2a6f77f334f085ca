import { BrivelLogo, Row, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';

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

const styles = StyleSheet.create({ poweredBy: { fontSize: 12, lineHeight: 14 } });
