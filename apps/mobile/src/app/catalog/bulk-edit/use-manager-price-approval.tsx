/*
 * Ties the manager approval flow to a screen and draws its prompt. A caller awaits
 * requestApproval; while that request is waiting, the hook returns a modal element for the screen
 * to render. Approving or cancelling settles the request, which resolves the caller's promise and
 * takes the modal away.
 */
import { lightNativeTheme } from '@brivel/core';
import { positiveIdOf } from '@brivel/core/values';
import { Button, Notice, Row, Sheet, TextField, ThemeScope } from '@brivel/ui';
import { useEffect, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { useFlow } from '../../common';
import { createManagerPriceApproval, type PriceApproval } from './price-approval';

/** Asks for a manager where the store's policy wants one for a price change. The screen must show the modal. */
export function useManagerPriceApproval() {
  const [approval, { waiting }] = useFlow(createManagerPriceApproval);
  // leave is returned as the effect's cleanup, not called here. On unmount it settles an open
  // request with null, so the caller is not left awaiting forever.
  useEffect(() => approval.leave, [approval]);
  return {
    requestApproval: approval.requestApproval,
    managerPriceApprovalModal: waiting && <ApprovalPrompt onSettle={approval.settle} />,
  };
}

/** The PIN lives here alone, and goes with the prompt. */
function ApprovalPrompt({ onSettle }: { readonly onSettle: (outcome: PriceApproval | null) => void }) {
  const [form, setForm] = useState({ userId: '', pin: '', isRefused: false });
  const pinField = useRef<TextInput>(null);
  // Null tells the caller to stop quietly; undefined would mean that no approval was needed.
  const cancel = () => onSettle(null);

  // Checks only that both entries are usable, not that the PIN is right. A PIN of blanks trims to
  // nothing, so the prompt stays open with the notice until the next keystroke in either field.
  function approve() {
    const managerId = positiveIdOf(form.userId);
    const managerPin = form.pin.trim();
    if (managerId && managerPin) onSettle({ managerId, managerPin });
    else setForm({ ...form, isRefused: true });
  }

  return (
    <ThemeScope theme={lightNativeTheme}>
      <Sheet
        visible
        keepOnTapOutside
        title="Manager price approval"
        subtitle="This product already has a price. Enter a manager PIN to authorize the update."
        onClose={cancel}
        closeLabel={null}
        footer={
          <Row>
            <Button variant="secondary" label="Cancel" onPress={cancel} />
            <Button label="Approve price update" onPress={approve} style={{ flex: 1 }} />
          </Row>
        }
      >
        <TextField
          autoFocus
          label="Manager user ID"
          inputMode="numeric"
          autoComplete="off"
          enterKeyHint="next"
          value={form.userId}
          onChangeText={(userId) => setForm({ ...form, userId, isRefused: false })}
          onSubmit={() => pinField.current?.focus()}
        />
        <TextField
          ref={pinField}
          secureTextEntry
          label="Manager PIN"
          inputMode="numeric"
          autoComplete="off"
          enterKeyHint="done"
          value={form.pin}
          onChangeText={(pin) => setForm({ ...form, pin, isRefused: false })}
          onSubmit={approve}
        />
        {form.isRefused && <Notice kind="error" message="Enter the approving manager user ID and PIN." />}
      </Sheet>
    </ThemeScope>
  );
}
