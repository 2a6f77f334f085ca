import { Button, type ButtonProps, Row, sizes, space } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import { StyleSheet, type View } from 'react-native';

interface SheetButtonsProps {
  /** The way out, or the lesser way on. */
  readonly other?: ButtonProps;
  /** Several share its place. With none the place stays empty, so that a second tap there hits nothing. */
  readonly main: ButtonProps | readonly ButtonProps[];
  /** For a sheet without a field: Enter then does the main action. */
  readonly focusMain?: boolean;
}

/** The foot of a payment sheet. The main action is in the same place on each. */
export function SheetButtons({ other, main, focusMain }: SheetButtonsProps) {
  const buttons = [main].flat();
  const first = useRef<View>(null);
  const takesFocus = focusMain && !buttons[0]?.disabled && !buttons[0]?.busy;
  useEffect(() => {
    // A step later than the sheet, which gives the focus to its first control as it opens.
    const timer = takesFocus ? setTimeout(() => first.current?.focus()) : undefined;
    return () => clearTimeout(timer);
  }, [takesFocus]);

  return (
    <Row align="flex-end">
      {other && <Button variant="secondary" {...other} style={styles.other} />}
      <Row grow wrap align="stretch">
        {buttons.map((button, place) => (
          <Button key={place} large {...button} ref={place === 0 ? first : undefined} style={styles.main} />
        ))}
      </Row>
    </Row>
  );
}

const styles = StyleSheet.create({
  other: { minWidth: 96, minHeight: sizes.mainAction, borderRadius: 14 },
  main: { flexGrow: 1, flexShrink: 1, flexBasis: 104, paddingHorizontal: space.sm },
});
