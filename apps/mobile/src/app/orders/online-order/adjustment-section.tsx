/*
 * Draws the form for adjusting an online order, from top to bottom in the order of the work:
 * reason and agreement, saved lines, staged changes, preview and confirmation. It keeps no state;
 * values come from the flow's state and each control calls the flow. Typing, staging or undoing
 * drops the preview there, which takes the confirm button away until the total is previewed again.
 */
import { centsText } from '@brivel/payments';
import type { SavedOrder } from '@brivel/records';
import { Button, Checkbox, Divider, Notice, Row, Stack, Text, TextField } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import type { AdjustmentFlow } from './adjustment-flow';
import { canPreview, type AdjustmentState } from './adjustment-state';
import { amendmentNeedsAgreement, type OnlineOrderState } from './online-state';

interface SectionProps {
  readonly flow: AdjustmentFlow;
  readonly state: AdjustmentState;
  readonly online: OnlineOrderState;
  readonly order: SavedOrder;
  readonly hasMenu: boolean;
}

/**
 * The limit for the reason and for the agreement, each on its own.
 */
const MOST_CHARACTERS = 500;

const allowance = (isAllowed: boolean) => (isAllowed ? 'Authorized' : 'Contact customer');

export function AdjustmentSection(props: SectionProps) {
  const { flow, state, online, hasMenu } = props;
  const { busy } = state;
  // Worked out from the changes staged so far, so the label can turn from optional to required as
  // they are added. It affects only the label; canPreview decides about the button.
  const needsAgreement = amendmentNeedsAgreement(online, state.changes);
  // Both fields lock while a request runs, since typing would drop the preview that the request is
  // about to deliver or commit.
  const textField = { multiline: true, maxLength: MOST_CHARACTERS, editable: !busy };
  return (
    <Stack gap="md">
      <Text>
        Substitutions: {allowance(online.allowSubstitutions)} · Paid note extras: {allowance(online.allowNoteExtras)}
      </Text>
      <TextField
        {...textField}
        label="Reason (required)"
        aria-label="Adjustment reason"
        value={state.reason}
        onChangeText={flow.typeReason}
      />
      <TextField
        {...textField}
        label={`Customer agreement ${needsAgreement ? '(required)' : '(optional)'}`}
        aria-label="Customer agreement"
        placeholder="Who agreed, contact method, and changes approved"
        value={state.agreement}
        onChangeText={flow.typeAgreement}
      />
      <Checkbox
        label="Next configured change is a paid note extra"
        checked={state.noteExtra}
        disabled={busy}
        onChange={flow.setNoteExtra}
      />
      <SavedLines {...props} />
      <Button
        label="Add catalog item / note extra"
        variant="secondary"
        icon="plus"
        disabled={busy || !hasMenu}
        onPress={() => flow.pickProduct()}
      />
      <StagedChanges {...props} />
      <Button
        label="Preview adjusted total"
        variant={state.preview ? 'secondary' : 'primary'}
        disabled={!canPreview(state)}
        onPress={() => void flow.previewChanges()}
      />
      <Preview {...props} />
    </Stack>
  );
}

/**
 * One group for each line of the order as saved. Staged changes don't alter the text or quantity
 * here; they only mark the line. Changing toppings needs a product id to load, and substituting
 * needs a menu to pick from, while removing needs neither.
 */
function SavedLines({ flow, state: { busy, changes }, order, hasMenu }: SectionProps) {
  const button = { variant: 'secondary', style: styles.grow } as const;
  return order.items.map((line, position) => {
    const title = `${line.quantity} × ${line.productName || line.name}`;
    // A marked line keeps its buttons, since a new choice replaces the staged one.
    const isStaged = changes.some((change) => change.orderDetailId === line.id);
    return (
      <Stack key={line.id || `at ${position}`} gap="sm" role="group" aria-label={title}>
        <Divider />
        <Text variant="strong" tone={isStaged ? 'primary' : 'default'}>
          {isStaged ? `${title} (staged)` : title}
        </Text>
        <Row wrap>
          <Button
            {...button}
            label="Change toppings / quantity"
            disabled={busy || !line.productId}
            onPress={() => void flow.configure(line)}
          />
          <Button
            {...button}
            label="Substitute"
            disabled={busy || !hasMenu}
            onPress={() => flow.pickProduct(line.id)}
          />
          <Button {...button} label="Remove unavailable item" disabled={busy} onPress={() => flow.remove(line)} />
        </Row>
      </Stack>
    );
  });
}

/**
 * Lists the changes in the order in which they were staged. Undo passes the change object itself,
 * not its position, so the right one goes even when rows have shifted.
 */
function StagedChanges({ flow, state: { busy, changes }, order }: SectionProps) {
  return changes.map((change, position) => {
    // A removal carries no item, so its name comes from the saved line, as in "REMOVE: Latte". An
    // added item has no saved line and brings its own name.
    const saved = order.items.find(({ id }) => id === change.orderDetailId);
    const text = `${change.action}: ${change.item?.productName || saved?.productName || 'Item'}`;
    return (
      <Row key={position}>
        <Text variant="strong" style={styles.fill}>
          {text}
        </Text>
        <Button
          label="Undo"
          aria-label={`Undo ${text}`}
          variant="quiet"
          icon="undo"
          disabled={busy}
          onPress={() => flow.undo(change)}
        />
      </Row>
    );
  });
}

/**
 * Shows the service's answer to the last preview: totals, the lines as they would become, and
 * whether the change is within the limit. Beyond the limit the confirm button stays visible but
 * disabled, and commit tests the same flag again.
 */
function Preview({ flow, state: { busy, preview }, online }: SectionProps) {
  if (!preview) return null;
  const { state, deltaCents, order, withinAllowance } = preview.reply;
  // The total before comes from the online state, the other two from the preview. All are in
  // cents: 1000 before and 1250 after go with a change of 250.
  const [before, after, change] = [online.currentTotalCents, state.currentTotalCents, deltaCents].map(centsText);
  return (
    <>
      <Notice
        kind={withinAllowance ? 'success' : 'warning'}
        title={`Before ${before} → After ${after} · Change ${change}`}
      >
        {order.orderDetailsModelList.map((line, position) => (
          <Text key={position}>
            {line.quantity} × {line.productName}
          </Text>
        ))}
        <Text variant="strong">
          {withinAllowance ? 'Within the order adjustment limit.' : 'Exceeds the order adjustment limit.'}
        </Text>
      </Notice>
      <Button label="Confirm adjustment" disabled={busy || !withinAllowance} onPress={() => void flow.commit()} />
    </>
  );
}

const styles = StyleSheet.create({ grow: { flexGrow: 1 }, fill: { flex: 1 } });
