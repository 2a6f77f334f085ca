import { dollarText } from '@brivel/payments';
import type { CartLineItem } from '@brivel/records';
import { computeCartLineSubtotal, type LinePlace, type SplitCheck } from '@brivel/sale-rules';
import { AmountRow, Badge, Button, Card, Divider, IconButton, Money, Row, sizes, Stack, Text } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import type { CheckWork, ItemSplitFlow } from './item-split-flow';

type CheckActions = Pick<
  ItemSplitFlow,
  'removeCheck' | 'openQuantityPrompt' | 'moveLine' | 'removeLine' | 'saveCheck' | 'chargeCheck' | 'printCheck'
>;

interface CheckCardProps {
  readonly check: SplitCheck;
  readonly position: number;
  readonly unpaidCount: number;
  /** A charge or a print runs, or a leave is held. */
  readonly busy: boolean;
  /** What runs for this very check. */
  readonly running?: CheckWork['kind'];
  readonly editable: boolean;
  readonly actions: CheckActions;
}

export const SplitByItemSubOrderCard = memo(function SplitByItemSubOrderCard(props: CheckCardProps) {
  const { check, position, unpaidCount, busy, running, editable, actions } = props;
  const isEmpty = check.itemList.length === 0;
  return (
    <Card role="group" aria-label={check.label} style={check.paid && styles.paid}>
      <Row gap="sm" style={styles.header}>
        <Text variant="heading" aria-level={2}>
          {check.label}
        </Text>
        <Row grow>
          {check.paid && <Badge label="Paid" tone="success" icon="check" />}
          {!check.paid && check.id !== null && <Badge label={`Saved #${check.id}`} tone="muted" />}
        </Row>
        {!check.paid && unpaidCount > 1 && (
          <IconButton
            icon="close"
            label={`Remove ${check.label}`}
            disabled={!editable}
            onPress={() => actions.removeCheck(position)}
          />
        )}
      </Row>

      <Stack gap="xs">
        {check.itemList.map((line, index) => (
          <CheckLine key={`${line.lineId}/${index}`} {...props} line={line} place={{ check: position, line: index }} />
        ))}
        {isEmpty && !check.paid && <Text tone="muted">No items yet</Text>}
      </Stack>
      <Divider />
      <Stack gap="xs">
        <AmountRow plain emphasis="quiet" label="Subtotal:" amount={check.subtotal} />
        <AmountRow plain emphasis="quiet" label="Tax:" amount={check.taxAmount} />
        {check.exciseTaxAmount > 0 && (
          <AmountRow plain emphasis="quiet" label="Excise Tax:" amount={check.exciseTaxAmount} />
        )}
        {check.tipAmount > 0 && <AmountRow plain emphasis="quiet" label="Tip:" amount={check.tipAmount} />}
        {check.discountAmount > 0 && (
          <AmountRow emphasis="quiet" label="Discount:" value={`-${dollarText(check.discountAmount)}`} />
        )}
        <AmountRow plain emphasis="strong" label="Total:" amount={check.totalAmount} />
      </Stack>

      {!check.paid && (
        <Row gap="sm">
          <Button label="Save" variant="secondary" disabled={busy} onPress={() => void actions.saveCheck(position)} />
          <Button
            label="Print"
            variant="secondary"
            busy={running === 'print'}
            disabled={busy || isEmpty}
            onPress={() => void actions.printCheck(position)}
          />
          <Button
            label="Charge"
            variant="primary"
            busy={running === 'charge'}
            disabled={busy || isEmpty}
            onPress={() => void actions.chargeCheck(position)}
            style={styles.fill}
          />
        </Row>
      )}
    </Card>
  );
});

function CheckLine({
  check,
  line,
  place,
  editable,
  actions,
}: CheckCardProps & { readonly line: CartLineItem; readonly place: LinePlace }) {
  const options = [
    ...(line.variants ?? []).map(({ name, price }) => `+ ${name} (${dollarText(price)})`),
    ...(line.addons ?? []).map(({ name, unitPrice }) => `+ ${name} (${dollarText(unitPrice)})`),
  ];
  const disabled = !editable;
  return (
    // A name that has no room beside the buttons stands above them.
    <Row wrap={!check.paid} style={styles.line}>
      <Stack gap="none" style={styles.words}>
        <Text variant="strong">
          {line.quantity}× {line.name}
        </Text>
        {options.map((option, index) => (
          <Text key={index} variant="caption" tone="muted">
            {option}
          </Text>
        ))}
      </Stack>
      <Row style={styles.figures}>
        <Money plain amount={computeCartLineSubtotal(line)} />
        {!check.paid && (
          <Row gap="none" justify="flex-end" style={styles.lineActions}>
            {/* Whole units are moved. Of 1.25 lb none could be, with something left. */}
            {line.quantity >= 2 && (
              <IconButton
                icon="split"
                tone="primary"
                label={`Move part of ${line.name}`}
                disabled={disabled}
                onPress={() => actions.openQuantityPrompt(place)}
              />
            )}
            <IconButton
              icon="swap"
              tone="primary"
              label={`Move ${line.name}`}
              disabled={disabled}
              onPress={() => actions.moveLine(place)}
            />
            <IconButton
              icon="close"
              tone="muted"
              label={`Remove ${line.name}`}
              disabled={disabled}
              onPress={() => actions.removeLine(place)}
            />
          </Row>
        )}
      </Row>
    </Row>
  );
}

const styles = StyleSheet.create({
  paid: { opacity: 0.65 },
  fill: { flex: 1 },
  header: { minHeight: sizes.touch, marginVertical: -6, marginRight: -12 },
  line: { rowGap: 0 },
  words: { flexGrow: 1, flexShrink: 1 },
  figures: { marginLeft: 'auto' },
  // As wide with two buttons as with three, so that the amounts stand in a column.
  lineActions: { width: 3 * sizes.touch, marginRight: -12 },
});
