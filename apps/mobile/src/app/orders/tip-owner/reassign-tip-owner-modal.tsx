/*
 * Draws the sheet that gives an order's tip to another staff member. The flow behind it loads the
 * candidates and the earlier changes, holds what is chosen or typed, and saves. A new owner is
 * either picked from the list or entered as an ID with an optional name. The sheet itself keeps no
 * state: it sends each input to the flow and enables the main button from the change that the
 * flow's state describes.
 */
import { dollarText } from '@brivel/payments';
import { Card, ChoiceGroup, Notice, Row, Sheet, Spinner, Stack, Text, TextField, useLayout } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import { SheetButtons } from '../../payments';
import type { TipOwnerAuditEntry } from '../load-and-save';
import { useHostedFlow } from '../use-hosted-flow';
import { createTipOwnerFlow, tipOwnerChangeOf, type ReassignTipOwnerModalProps } from './tip-owner-flow';

/**
 * The wording depends on the cannabis prop. The reason given here is a placeholder only and is not
 * filled into the field.
 */
const WORDS = {
  cannabis: { other: 'Other staff ID', id: 'Staff ID', reason: 'Incorrect staff member was signed in' },
  other: { other: 'Other cashier ID', id: 'Cashier ID', reason: 'Wrong cashier signed in' },
};

const SHOWN_CHANGES = 5;

/**
 * Each side prefers the name, then the ID, then a fixed word. With no former owner, a new owner
 * known only as 7 and no reason, the line reads "Unassigned to 7".
 */
function auditLine(entry: TipOwnerAuditEntry): string {
  const from = entry.fromCashierName ?? entry.fromCashierId ?? 'Unassigned';
  const to = entry.toCashierName ?? entry.toCashierId ?? '-';
  return entry.reason ? `${from} to ${to}: ${entry.reason}` : `${from} to ${to}`;
}

/**
 * An empty owner name also reads as Unassigned, and the second sentence is left out when there is
 * no name for who charged it.
 */
function summaryOf({ tipAmount, currentOwnerName, chargedByName }: ReassignTipOwnerModalProps): string {
  const owned = `${dollarText(tipAmount)} tip currently owned by ${currentOwnerName || 'Unassigned'}.`;
  return chargedByName ? `${owned} Charged by ${chargedByName}.` : owned;
}

/** Moves an order's tip to the staff member who earned it. */
export function ReassignTipOwnerModal(props: ReassignTipOwnerModalProps) {
  const { visible, orderId, storeId, onClose } = props;
  const [flow, state] = useHostedFlow(createTipOwnerFlow, props);
  const { isTablet } = useLayout();
  // Loads only while the sheet is visible and a store is known, and again when the order or store
  // changes. The cleanup calls stopLoading before the next load, on hiding and on unmounting, so
  // loading for one order is stopped before another begins. As a layout effect it runs before the
  // opened sheet is painted.
  useLayoutEffect(() => {
    if (visible && storeId) void flow.load(orderId, storeId);
    return flow.stopLoading;
  }, [flow, visible, orderId, storeId]);

  const words = props.cannabis ? WORDS.cannabis : WORDS.other;
  const save = () => void flow.save();
  // A null change means that the entries don't yet amount to something to save. The button also
  // waits for the sheet's own save and for whatever the caller reports as busy.
  const canSave = tipOwnerChangeOf(state) !== null && !state.saving && !props.busy;
  const footer = (
    <>
      <Notice kind="error" message={state.failure} />
      <SheetButtons
        other={{ label: 'Cancel', disabled: state.saving, onPress: onClose }}
        main={{ label: state.saving ? 'Saving...' : 'Reassign', disabled: !canSave, onPress: save }}
      />
    </>
  );
  // A typed ID that isn't blank takes the highlight off the list, so the sheet never seems to have
  // two new owners picked at once. Spaces alone don't count as an ID. Without a store the sheet
  // still opens, with a warning in place of a load. Of the earlier changes, the first five are
  // listed in the order the state holds them.
  return (
    <Sheet visible={visible} title="Reassign Tip Owner" subtitle={summaryOf(props)} onClose={onClose} footer={footer}>
      {!storeId && <Notice kind="warning" message="Store context is required." />}
      {state.loading && <Spinner />}
      {state.candidates.length > 0 && (
        <ChoiceGroup
          aria-label="New tip owner"
          columns={isTablet ? 2 : 1}
          options={state.candidates.map(({ id, name }) => ({ value: id, label: name, description: `#${id}` }))}
          value={state.typedId.trim() ? null : state.selectedId}
          onChange={flow.select}
        />
      )}
      <Row align="flex-end">
        <TextField
          label={words.other}
          placeholder={words.id}
          inputMode="numeric"
          value={state.typedId}
          onChangeText={flow.typeId}
          style={styles.half}
        />
        <TextField
          hideLabel
          label="Name (optional)"
          placeholder="Name (optional)"
          returnKeyType="done"
          value={state.typedName}
          onChangeText={flow.typeName}
          onSubmit={save}
          style={styles.half}
        />
      </Row>
      <TextField
        multiline
        label="Reason"
        placeholder={words.reason}
        value={state.reason}
        onChangeText={flow.typeReason}
      />
      {state.audit.length > 0 && (
        <Card title="Previous changes">
          <Stack gap="xs">
            {state.audit.slice(0, SHOWN_CHANGES).map((entry, position) => (
              <Text key={position} tone="muted">
                {auditLine(entry)}
              </Text>
            ))}
          </Stack>
        </Card>
      )}
    </Sheet>
  );
}

/**
 * Shared by the ID and name fields, so that they split the row evenly.
 */
const styles = StyleSheet.create({ half: { flex: 1 } });
