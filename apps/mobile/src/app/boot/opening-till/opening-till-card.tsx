import { Button, FormScreen, Grid, IconTile, Notice, Row, Stack, Text, TextField, WebShellLoading } from '@brivel/ui';
import { SignOutButton } from '../ways-on';
import { canChangeTill, shownTillState, type OpeningTillFlow, type OpeningTillFlowState } from './opening-till-flow';

export interface OpeningTillCardProps {
  readonly flow: OpeningTillFlow;
  readonly state: OpeningTillFlowState;
}

/** What stands in the register's place while the gate is closed. */
export function OpeningTillCard({ flow, state }: OpeningTillCardProps) {
  const shown = shownTillState(state);
  if (!shown) return <WebShellLoading safeArea message="Checking your register…" />;

  const { amount, amountRefused, note, error, saving } = state;
  const save = () => void flow.saveCount();
  const isCount = shown.kind === 'count';
  const offersChange = canChangeTill(state);
  return (
    <FormScreen>
      <Row gap="md">
        <IconTile name="drawer" tone={isCount ? 'primary' : 'warning'} />
        <Text variant="strong" tone="muted">
          Start your register
        </Text>
      </Row>
      <Stack gap="sm">
        <Text variant="title">{isCount ? 'Count the till before your first sale' : 'Check your register'}</Text>
        {isCount && (
          <Text tone="muted">{`Count the cash in ${shown.drawer.name || 'your selected till'} and enter the opening amount. This count is saved in the till history.`}</Text>
        )}
      </Stack>
      {shown.kind === 'blocked' && <Notice kind="error" message={shown.message} />}
      {isCount && (
        <>
          <TextField
            label="Opening cash amount"
            prefix="$"
            placeholder="0.00"
            keyboardType="decimal-pad"
            autoComplete="off"
            autoFocus
            error={
              amountRefused
                ? 'Enter the counted amount with up to two decimal places. Enter 0 for an empty till.'
                : undefined
            }
            editable={!saving}
            value={amount}
            onChangeText={flow.setAmount}
            onSubmit={save}
          />
          <TextField
            label="Note (optional)"
            editable={!saving}
            value={note}
            onChangeText={flow.setNote}
            onSubmit={save}
          />
        </>
      )}
      <Notice kind="error" message={error} />
      {isCount && (
        <Button large label="Save count and open till" busy={saving} busyLabel="Saving count…" onPress={save} />
      )}
      <Grid columns={offersChange ? 2 : 1} gap="sm">
        <Button variant={isCount ? 'secondary' : 'primary'} label="Refresh" disabled={saving} onPress={flow.refresh} />
        {offersChange && (
          <Button variant="secondary" label="Change till" disabled={saving} onPress={() => void flow.changeTill()} />
        )}
      </Grid>
      {!isCount && <SignOutButton />}
    </FormScreen>
  );
}
