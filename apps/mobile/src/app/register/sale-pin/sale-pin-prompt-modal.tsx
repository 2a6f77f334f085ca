import { useActiveCashierSession, useAuthStore, useStore } from '@brivel/core';
import type { SalePinPrompt } from '@brivel/register';
import { useEmployeeManagementFeature } from '../../workday';
import { PosSalePinModal } from './pos-sale-pin-modal';

/** Shows the register's own PIN prompt, before a tender or after a sale. */
export function SalePinPromptModal({ prompt }: { readonly prompt: SalePinPrompt }) {
  const { mode, busy, error } = useStore(prompt, (state) => state);
  const { cashierName, profileName } = useActiveCashierSession();
  const hasBreaks = useEmployeeManagementFeature(useAuthStore((account) => account.storeId)).enabled;
  return (
    <PosSalePinModal
      visible={mode !== null}
      mode={mode ?? 'sale'}
      cashierName={cashierName || profileName || ''}
      busy={busy}
      error={error}
      onCancel={prompt.cancel}
      onSubmit={(pin) => void prompt.submit(pin)}
      onGoOnBreak={hasBreaks ? prompt.goOnBreak : undefined}
    />
  );
}
