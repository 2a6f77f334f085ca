import { Button, Row, space, type ButtonProps } from '@brivel/ui';
import { StyleSheet } from 'react-native';

type SheetButton = Omit<ButtonProps, 'style' | 'large' | 'variant'>;

export interface SheetButtonsProps {
  /** Left out where there is nothing to remove. */
  readonly remove?: SheetButton | null;
  readonly cancel: SheetButton;
  readonly main: SheetButton;
}

/** The foot of a sheet. The main action stands last and widest, and "Remove" as far from it as can be. */
export function SheetButtons({ remove, cancel, main }: SheetButtonsProps) {
  return (
    <Row align="stretch">
      {remove && <Button {...remove} variant="danger" style={styles.side} />}
      <Button {...cancel} variant="secondary" style={styles.side} />
      <Button {...main} large style={styles.main} />
    </Row>
  );
}

const styles = StyleSheet.create({
  side: { flex: 1, paddingHorizontal: space.xs },
  main: { flex: 1.7, paddingHorizontal: space.sm },
});
