/*
 * Asks for the credentials that authorize a discount, and which ones depends on the step of the
 * sheet's flow. Typed text goes straight to the flow and returns through state, so the fields keep
 * no copy of a PIN.
 */
import { POS_POLICY_COPY } from '@brivel/sale-rules';
import { TextField } from '@brivel/ui';
import type { DiscountSectionProps } from './discount-sheet-flow';

/**
 * Shared by both PIN fields, so that masking and the number pad cannot differ between them.
 */
const PIN = { secureTextEntry: true, keyboardType: 'number-pad', returnKeyType: 'done', autoComplete: 'off' } as const;

export function AuthorizationFields({ flow, state }: DiscountSectionProps) {
  const submit = () => void flow.submit();
  if (state.step.name === 'cashier') {
    return (
      <TextField
        {...PIN}
        autoFocus
        label={POS_POLICY_COPY.activeCashierPin}
        value={state.cashierPin}
        onChangeText={(cashierPin) => flow.typeCredentials({ cashierPin })}
        onSubmit={submit}
      />
    );
  }
  // Each step but 'cashier' ends here. Only the PIN field submits, as the id alone is not enough.
  return (
    <>
      <TextField
        key="manager"
        autoFocus
        label={POS_POLICY_COPY.managerUserId}
        inputMode="decimal"
        autoComplete="off"
        value={state.managerId}
        onChangeText={(managerId) => flow.typeCredentials({ managerId })}
      />
      <TextField
        {...PIN}
        label={POS_POLICY_COPY.managerPin}
        value={state.managerPin}
        onChangeText={(managerPin) => flow.typeCredentials({ managerPin })}
        onSubmit={submit}
      />
    </>
  );
}
