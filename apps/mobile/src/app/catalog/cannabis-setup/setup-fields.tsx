import {
  manufacturerNameKey,
  mergeCannabisUomOptions,
  type ManufacturerGroup,
  type RldSetupMetadata,
} from '@brivel/catalog';
import { AmountRow, Button, Card, Chip, Grid, Row, Spinner, Stack, Text, TextField, useLayout } from '@brivel/ui';
import { RadioList } from '../radio-list';
import { Suggestions } from '../suggestions';
import type { SetupFlow, SetupState } from './setup-flow';

interface FieldsProps {
  readonly flow: SetupFlow;
  readonly state: SetupState;
}

const TWO_FIELDS_MIN_WIDTH = 540;

export function StrainTagCard({ flow, state }: FieldsProps) {
  const { width } = useLayout();
  return (
    <Card title="Strain tag">
      {state.tagsLoading && <Spinner />}
      {!state.tagsLoading && state.definitions.length === 0 && (
        <Text tone="danger">No active product labels are available.</Text>
      )}
      {!state.tagsLoading && state.definitions.length > 0 && (
        <RadioList
          label="Strain tag"
          columns={width >= TWO_FIELDS_MIN_WIDTH ? 2 : 1}
          options={state.definitions.map(({ id, displayName }) => ({ value: id, label: displayName ?? '' }))}
          value={state.tagId}
          disabled={state.saving}
          onChange={flow.selectTag}
        />
      )}
    </Card>
  );
}

export function PackageCard({ flow, state: { draft, saving } }: FieldsProps) {
  const { width } = useLayout();
  return (
    <Card title="Package quantity">
      <Grid columns={width >= TWO_FIELDS_MIN_WIDTH ? 2 : 1} gap="md">
        <Stack grow justify="flex-end">
          <TextField
            label="Cannabis quantity"
            inputMode="decimal"
            editable={!saving}
            value={draft.cannabisQuantity}
            error={draft.cannabisQuantity.includes(',') ? 'Use a point for decimals, like 3.5.' : undefined}
            onChangeText={(cannabisQuantity) => flow.changeDraft({ cannabisQuantity })}
          />
        </Stack>
        <TextField
          label="Unit of measure (for example, g)"
          autoCapitalize="none"
          editable={!saving}
          value={draft.uom}
          onChangeText={(uom) => flow.changeDraft({ uom })}
        />
      </Grid>
      <Row wrap role="radiogroup" aria-label="Package unit options">
        {mergeCannabisUomOptions([], draft.uom).map(({ value, label }) => (
          <Chip
            key={value}
            label={label}
            selected={value.toLowerCase() === draft.uom.trim().toLowerCase()}
            disabled={saving}
            onPress={() => flow.changeDraft({ uom: value })}
          />
        ))}
      </Row>
    </Card>
  );
}

export function LabDataCard({ packageContents, thcMg, thcLabel }: RldSetupMetadata) {
  return (
    <Card title="Product data from DAV2I" role="group" aria-label="DAV2I lab data">
      {packageContents ? <Text>{`Package contents: ${packageContents}`}</Text> : null}
      {thcMg !== null && <AmountRow label={thcLabel} value={`${thcMg} mg`} />}
      <Text variant="caption" tone="muted">
        Package and lab data come from DAV2I. No package quantity entry is required. DAV2I validates purchase limits at
        checkout.
      </Text>
    </Card>
  );
}

interface ManufacturerCardProps extends FieldsProps {
  readonly manufacturers: readonly ManufacturerGroup<unknown>[];
  readonly canManage: boolean;
}

export function ManufacturerCard({ flow, state: { draft, saving }, manufacturers, canManage }: ManufacturerCardProps) {
  const typed = manufacturerNameKey(draft.manufacturer);
  const setName = (manufacturer: string) => flow.changeDraft({ manufacturer });
  return (
    <Card>
      <TextField
        label="Manufacturer"
        hint="Choose an existing manufacturer or type a new name. The new name is saved with this product."
        editable={!saving}
        value={draft.manufacturer}
        onChangeText={setName}
        onBlur={flow.tidyManufacturer}
      />
      <Suggestions
        names={manufacturers
          .filter(({ key }) => key.includes(typed))
          .map(({ name, products }) => ({ name, label: `${name} (${products.length})` }))}
        disabled={saving}
        onPick={setName}
      />
      {canManage && (
        <Stack gap="xs">
          <Button
            variant="secondary"
            label="Manage manufacturers"
            disabled={saving}
            onPress={() => void flow.manageManufacturers()}
          />
          <Text variant="caption" tone="muted" align="center">
            Rename several or combine duplicates
          </Text>
        </Stack>
      )}
    </Card>
  );
}
