import { useTexts } from '@brivel/core';
import { Button, FormScreen, Grid, IconTile, Notice, Row, Stack, Text, TextField, WebShellLoading } from '@brivel/ui';
import { canChangeTill, shownTillState, type OpeningTillFlow, type OpeningTillFlowState } from './opening-till-flow';
import { openingTillTexts } from './opening-till-texts';

export interface OpeningTillCardProps {
  readonly flow: OpeningTillFlow;
  readonly state: OpeningTillFlowState;
}

/** What stands in the register's place while the gate is closed. */
export function OpeningTillCard({ flow, state }: OpeningTillCardProps) {
  const t = useTexts(openingTillTexts);
  const shown = shownTillState(state);
  if (!shown) return <WebShellLoading safeArea message={t.checking} />;

  const { amount, amountRefused, note, error, saving } = state;
  const save = () => void flow.saveCount();
  const isCount = shown.kind === 'count';
  const offersChange = canChangeTill(state);
  return (
    <FormScreen>
      <Row gap="md">
        <IconTile name="drawer" tone={isCount ? 'primary' : 'warning'} />
        <Text variant="strong" tone="muted">
          {t.start}
        </Text>
      </Row>
      <Stack gap="sm">
        <Text variant="title">{isCount ? t.countTitle : t.blockedTitle}</Text>
        {isCount && <Text tone="muted">{t.countCash(shown.drawer.name)}</Text>}
      </Stack>
      {shown.kind === 'blocked' && <Notice kind="error" message={shown.message} />}
      {isCount && (
        <>
          <TextField
            label={t.amount}
            prefix="$"
            placeholder="0.00"
            keyboardType="decimal-pad"
            autoComplete="off"
            autoFocus
            error={amountRefused ? t.invalidAmount : undefined}
            editable={!saving}
            value={amount}
            onChangeText={flow.setAmount}
            onSubmit={save}
          />
          <TextField label={t.note} editable={!saving} value={note} onChangeText={flow.setNote} onSubmit={save} />
        </>
      )}
      <Notice kind="error" message={error} />
      {isCount && <Button large label={t.save} busy={saving} busyLabel={t.saving} onPress={save} />}
      <Grid columns={offersChange ? 2 : 1} gap="sm">
        <Button
          variant={isCount ? 'secondary' : 'primary'}
          label={t.refresh}
          disabled={saving}
          onPress={flow.refresh}
        />
        {offersChange && (
          <Button variant="secondary" label={t.changeTill} disabled={saving} onPress={() => void flow.changeTill()} />
        )}
      </Grid>
    </FormScreen>
  );
}
