import { Button, Row, Text, useLayout, type ButtonProps } from '@brivel/ui';
import { StyleSheet } from 'react-native';

export interface SpecialsFooterProps extends ButtonProps {
  readonly note: string;
  /** What Cancel is called aloud. */
  readonly cancelLabel: string;
  readonly onCancel: () => void;
}

/** A remark over Cancel and the sheet's main button. */
export function SpecialsFooter({ note, cancelLabel, onCancel, ...main }: SpecialsFooterProps) {
  const { isShort } = useLayout();
  return (
    <>
      <Text variant="caption" tone="muted">
        {note}
      </Text>
      <Row align="stretch">
        <Button variant="secondary" label="Cancel" aria-label={cancelLabel} disabled={main.busy} onPress={onCancel} />
        <Button {...main} large={!isShort} style={styles.main} />
      </Row>
    </>
  );
}

const styles = StyleSheet.create({ main: { flex: 1, paddingHorizontal: 8 } });
