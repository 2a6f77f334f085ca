import { type AdminPinGate, createAdminPinGate } from '@brivel/catalog';
import { useStore } from '@brivel/core';
import { type ReactElement, useEffect, useState } from 'react';
import { AdminPinModal } from './admin-pin-modal';

/** Shows the gate's prompt while a request waits. When its screen closes, that request is refused. */
export function AdminPinGatePrompt({ gate }: { readonly gate: AdminPinGate }) {
  const prompt = useStore(gate, (state) => state.prompt);
  useEffect(() => gate.cancel, [gate]);
  return prompt && <AdminPinModal visible onSubmit={prompt.submit} onClose={prompt.close} />;
}

/** A gate of the screen's own. The screen must show `adminPinModal`. */
export function useAdminPinGate(): Pick<AdminPinGate, 'ensureAdminPin'> & { readonly adminPinModal: ReactElement } {
  const [gate] = useState(createAdminPinGate);
  return { ensureAdminPin: gate.ensureAdminPin, adminPinModal: <AdminPinGatePrompt gate={gate} /> };
}
