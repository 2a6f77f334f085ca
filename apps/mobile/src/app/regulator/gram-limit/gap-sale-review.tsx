import { useActiveCashierSession } from '@brivel/core';
import { Checkbox, Grid, Stack, Text, TextField, useLayout } from '@brivel/ui';
import type { ViewProps } from 'react-native';
import type { GramLimitFlow, GramLimitState } from './gram-limit-flow';

export interface GapSaleReviewProps extends Pick<ViewProps, 'onLayout'> {
  readonly flow: GramLimitFlow;
  readonly state: GramLimitState;
}

/** The cashier's confirmation and the manager's approval of a gap sale. */
export function GapSaleReview({ flow, state, onLayout }: GapSaleReviewProps) {
  const { isTablet } = useLayout();
  const { cashierId, cashierName } = useActiveCashierSession();
  const editable = !state.authorizing;
  const authorize = () => void flow.authorize();
  return (
    <Stack gap="md" onLayout={onLayout}>
      <Text variant="subheading">Authorize compliance gap sale</Text>
      <Text variant="strong" tone="danger">
        Affected products will be deducted from Brivel local inventory but will not be submitted to RLD. They remain in
        metadata-mismatch reconciliation until an administrator verifies the upstream correction.
      </Text>
      <Text>Authorization does not charge the customer. Payment is the next step on the saved order.</Text>
      <TextField
        label="Reason note (at least 10 characters)"
        multiline
        autoFocus
        editable={editable}
        value={state.reason}
        onChangeText={(reason) => flow.fill({ reason })}
      />
      <Checkbox
        label={`I confirm the active cashier is ${cashierName || `User #${cashierId ?? '?'}`}.`}
        checked={state.cashierConfirmed}
        disabled={!editable}
        onChange={(cashierConfirmed) => flow.fill({ cashierConfirmed })}
      />
      <Grid columns={isTablet ? 2 : 1}>
        <TextField
          label="Manager or administrator user ID"
          keyboardType="number-pad"
          autoComplete="off"
          editable={editable}
          value={state.managerId}
          onChangeText={(managerId) => flow.fill({ managerId })}
          onSubmit={authorize}
        />
        <TextField
          label="Manager PIN"
          secureTextEntry
          keyboardType="number-pad"
          autoComplete="off"
          editable={editable}
          value={state.managerPin}
          onChangeText={(managerPin) => flow.fill({ managerPin })}
          onSubmit={authorize}
        />
      </Grid>
    </Stack>
  );
}
