/*
 * Shows the label settings as one page driven by a single designer flow. The flow's `mode` picks
 * the form. Both previews are worked out from the same state on each render, so an edit made in a
 * form or in the stock section shows up in them without further wiring. Loading, saving and test
 * printing are methods of the flow; the screen starts them without waiting and reads their
 * progress back from the state.
 */
import {
  AmountRow,
  Metric,
  Notice,
  Row,
  SectionCard,
  SettingsEmptyState,
  SettingsParityShell,
  SmallButton,
  space,
  Text,
} from '@brivel/ui';
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { StyleSheet } from 'react-native';
import { useFlow } from '../../common';
import { PreprintedLabelStockSettings } from '../../printers';
import { createDesignerFlow } from './designer-flow';
import { textPreview, zplPreview } from './designer-state';
import { CannabisSampleForm, CustomLabelForm, FoodPrepForm } from './label-forms';
import { OptionGroup } from './option-group';

/**
 * The values double as the keys of `FORMS`, so a new mode needs an entry in both.
 */
const MODES = [
  { value: 'plain', label: 'Custom' },
  { value: 'foodPrep', label: 'Food prep' },
  { value: 'cannabis', label: 'Cannabis' },
] as const;

const FORMS = { plain: CustomLabelForm, foodPrep: FoodPrepForm, cannabis: CannabisSampleForm };

export function LabelDesignerSettingsScreen() {
  const [flow, state] = useFlow(createDesignerFlow);
  // `useFocusEffect` runs again whenever its callback changes, so an inline function would reload
  // on each render while the screen is focused. `void` drops the promise, because a focus effect
  // may return nothing but a cleanup function.
  const load = useCallback(() => void flow.load(), [flow]);
  useFocusEffect(load);
  // Only the first twelve item defaults are listed; with none, the empty state takes the section's
  // place.
  const { isBusy, itemDefaults } = state;
  // A refusal takes the place of the ZPL text below, but the test button stays enabled.
  const { zpl, refusal } = zplPreview(state);
  // Changing the mode mounts a different component. What was typed survives, as it lives in the
  // flow and not in the form.
  const Form = FORMS[state.mode];

  return (
    <SettingsParityShell
      title="Labels"
      subtitle="Food prep, custom, and cannabis label templates"
      loading={state.isLoading}
      error={state.error}
      onRefresh={load}
    >
      <SectionCard title="Template">
        <OptionGroup options={MODES} value={state.mode} onChange={(mode) => flow.edit({ mode })} />
      </SectionCard>
      <Form flow={flow} state={state} />
      <PreprintedLabelStockSettings
        profile={state.stockProfile}
        saving={state.isSavingStock}
        onChange={(stockProfile) => flow.edit({ stockProfile })}
        onSave={() => void flow.saveStock()}
      />
      <SectionCard title="Live preview">
        <Text style={styles.paper}>{textPreview(state)}</Text>
        <Metric label="ZPL bytes" value={zpl.length} />
        {refusal ? (
          <Notice kind="warning" message={refusal} />
        ) : (
          <Text variant="caption" tone="muted" numberOfLines={12} style={styles.code}>
            {zpl}
          </Text>
        )}
        <Row>
          <SmallButton
            icon="printer"
            label={isBusy ? 'Sending...' : 'Print test label'}
            disabled={isBusy}
            onPress={() => void flow.printTest()}
          />
        </Row>
      </SectionCard>
      {itemDefaults.length > 0 ? (
        <SectionCard title="Saved item defaults">
          {itemDefaults.slice(0, 12).map(({ itemName, shelfLifeDays }, at) => (
            <AmountRow key={at} label={itemName} value={`${shelfLifeDays} days`} />
          ))}
        </SectionCard>
      ) : (
        <SettingsEmptyState title="No item-specific shelf life defaults." />
      )}
    </SettingsParityShell>
  );
}

const styles = StyleSheet.create({
  // Black on white in every theme, as the label is.
  paper: {
    padding: space.lg,
    borderRadius: 8,
    borderWidth: 1,
    borderColor: '#c8ccd2',
    backgroundColor: 'white',
    color: 'black',
    fontFamily: 'monospace',
  },
  code: { fontFamily: 'monospace' },
});
