import { Button, Row } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { isLocked, type PrinterHelpState } from './printer-help-flow';

interface Action {
  readonly 'aria-label'?: string;
  readonly onPress: () => void;
}

interface RetryButtonsProps {
  readonly state: PrinterHelpState;
  readonly leave: Action & { readonly label: string };
  readonly retry: Action | undefined;
  readonly large?: boolean;
}

/** The way out, and beside it the retry, which is the main action wherever it is offered. */
export function RetryButtons({ state, leave, retry, large }: RetryButtonsProps) {
  const shared = { large, disabled: isLocked(state) };
  return (
    <Row>
      <Button {...shared} {...leave} variant="secondary" style={!retry && styles.wide} />
      {retry && (
        <Button
          {...shared}
          {...retry}
          label="Retry receipt"
          busy={state.busy}
          busyLabel="Printing…"
          style={styles.wide}
        />
      )}
    </Row>
  );
}

const styles = StyleSheet.create({ wide: { flex: 1 } });
