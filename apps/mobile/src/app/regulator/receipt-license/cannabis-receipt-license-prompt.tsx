import { isCannabisBusinessType, lightNativeTheme } from '@brivel/core';
import { Badge, Button, Grid, Notice, Row, Sheet, Text, TextField, ThemeScope } from '@brivel/ui';
import { useRunningFlow } from '../../common';
import { createLicensePromptFlow } from './license-prompt-flow';

export interface CannabisReceiptLicensePromptProps {
  readonly businessType?: string | null;
  readonly storeId?: number | null;
}

const REQUIREMENTS = {
  reminder: 'Required by New Mexico before your first receipt can print. ',
  'print-required': 'Required by New Mexico: this receipt cannot print until the license is saved. ',
};

/** Always mounted with the register. It shows itself when the store has no number, and when a print is refused for that. */
export function CannabisReceiptLicensePrompt({ businessType, storeId }: CannabisReceiptLicensePromptProps) {
  if (!isCannabisBusinessType(businessType) || storeId == null) return null;
  return (
    <ThemeScope theme={lightNativeTheme}>
      <StorePrompt key={storeId} storeId={storeId} />
    </ThemeScope>
  );
}

function StorePrompt({ storeId }: { readonly storeId: number }) {
  const [flow, { mode, visible, typed, saving, error }] = useRunningFlow(() => createLicensePromptFlow(storeId));
  const save = () => void flow.save();
  return (
    <Sheet
      visible={visible}
      eyebrow={
        <Row>
          <Badge label="NM" tone="primary" />
          <Text variant="label" tone="muted">
            Receipt compliance
          </Text>
        </Row>
      }
      title="Add your cannabis retail license"
      onClose={flow.putOff}
      footer={
        <Grid columns={2} gap="sm">
          <Button variant="secondary" label="Do this later" disabled={saving} onPress={flow.putOff} />
          <Button label="Save license" disabled={!typed?.trim()} busy={saving} onPress={save} />
        </Grid>
      }
    >
      <Text>
        New Mexico requires the retail license number from your RLD Cannabis Control Division wall certificate on every
        cannabis receipt. Do not use the UBI or BioTrack number.
      </Text>
      <Notice kind={mode === 'reminder' ? 'info' : 'warning'}>
        <Text>
          <Text bold>{REQUIREMENTS[mode]}</Text>
          Brivel prints it as “Retail Store License” on every cannabis receipt.
        </Text>
      </Notice>
      {mode === 'reminder' && (
        <Text tone="muted">You can do this later. Brivel will ask again before a receipt is printed.</Text>
      )}
      <TextField
        label="Wall certificate license number"
        placeholder="VIC-YYYY-XXXX-PRM-XXXX"
        autoFocus
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        returnKeyType="done"
        editable={!saving}
        error={error ?? undefined}
        value={typed ?? ''}
        onChangeText={flow.type}
        onSubmit={save}
      />
    </Sheet>
  );
}
