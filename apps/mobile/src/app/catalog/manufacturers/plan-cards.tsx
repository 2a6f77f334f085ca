/*
 * Renders two cards for combining manufacturer names: one to type the final name and put the
 * ticked names into the plan, and one that lists the planned changes. Neither card keeps state of
 * its own. Both draw what the state and plan props hold and pass each press or edit to the flow,
 * so a change shows up here when new props arrive.
 */
import { formatManufacturerName, type ManufacturerChange } from '@brivel/catalog';
import { Button, Card, LinkButton, Row, Text, TextField } from '@brivel/ui';
import { canCombine, isCombination, type ManagerFlow, type ManagerState } from './manager-flow';

interface CardProps {
  readonly flow: ManagerFlow;
  readonly state: ManagerState;
}

export const changeCount = (count: number): string => `${count} ${count === 1 ? 'change' : 'changes'}`;

export function NameToKeepCard({ flow, state }: CardProps) {
  const { groups, ticked, nameToKeep, saving } = state;
  // Counts products rather than names: with groups of 3, 5 and 2 products and the first and last
  // ticked, the result is 5.
  const count = groups.reduce((sum, { key, products }) => sum + (ticked.includes(key) ? products.length : 0), 0);
  // The fallback keeps the sentence below readable while the field formats to nothing, as in "5
  // products will use this name."
  const name = formatManufacturerName(nameToKeep) || 'this name';
  return (
    <Card title="Name to keep">
      <TextField
        label="Final manufacturer name"
        placeholder="Enter the correct name"
        autoCapitalize="words"
        enterKeyHint="done"
        editable={!saving}
        value={nameToKeep}
        onChangeText={flow.setNameToKeep}
        onSubmit={flow.addCombination}
      />
      <Text tone="muted">{count > 0 ? `${count} products will use ${name}.` : 'Select at least two names above.'}</Text>
      <Button
        variant="secondary"
        icon="merge"
        label="Add combination to plan"
        disabled={!canCombine(state)}
        onPress={flow.addCombination}
      />
    </Card>
  );
}

/**
 * A combination can be taken out again by its id, except during a save; other kinds of change are
 * listed without a Remove link.
 */
export function PlanCard({ flow, state, plan }: CardProps & { readonly plan: readonly ManufacturerChange[] }) {
  if (plan.length === 0) return null;
  return (
    <Card title={`Ready to save · ${changeCount(plan.length)}`}>
      {plan.map((change) => (
        <Row key={change.id} gap="md">
          <Text numberOfLines={3} style={{ flex: 1 }}>
            {`${change.sourceNames.join(' + ')} → `}
            <Text bold>{change.targetName}</Text>
          </Text>
          {isCombination(change) && (
            <LinkButton
              tone="danger"
              label="Remove"
              aria-label={`Remove combination ending in ${change.targetName}`}
              disabled={state.saving}
              onPress={() => flow.removeCombination(change.id)}
            />
          )}
        </Row>
      ))}
    </Card>
  );
}
