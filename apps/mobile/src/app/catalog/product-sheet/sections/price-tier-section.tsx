import { Button, Grid, Notice, OptionButton, Row, Spinner, Text, useLayout } from '@brivel/ui';
import { dollars } from '../../price-label';
import type { SheetView } from '../sheet-view';
import { weightChoices, type WeightChoice } from '../weights';
import { Section } from './section';

function detailOf({ price, isOverStock }: WeightChoice): string {
  if (price === null) return 'Not set';
  return isOverStock ? 'Insufficient stock' : dollars(price);
}

export function PriceTierSection({ flow, state, facts, onWeight }: SheetView & { onWeight(quantity: number): void }) {
  const { isTablet } = useLayout();
  const { id, tier, loading, unavailable } = facts.priceTier;
  if (id === null) {
    const message = 'The weight prices could not be loaded. Close this product and open it again.';
    return unavailable ? <Notice kind="error" message={message} /> : null;
  }

  if (!tier) {
    return (
      <Section title="Price tier">
        {loading ? (
          <Row>
            <Spinner />
            <Text tone="muted">Loading price tier...</Text>
          </Row>
        ) : (
          <Button
            variant="secondary"
            icon="sync"
            label="Unable to load the assigned price tier. Tap to retry."
            onPress={flow.retryPriceTier}
          />
        )}
      </Section>
    );
  }

  const { choices, stockNote } = weightChoices(state, facts);
  return (
    <Section
      title={`Price tier · ${tier.name || 'Assigned price tier'}`}
      hint={
        <Text variant="caption" tone="muted">
          {tier.active === false ? 'Inactive price tier' : 'Choose a weight · Last reached per-gram rate applies.'}
        </Text>
      }
    >
      <Grid columns={isTablet ? 5 : 3} gap="sm">
        {choices.map((choice) => (
          <OptionButton
            key={choice.label}
            aria-label={`${choice.label} price tier`}
            label={choice.isSelected ? `${choice.label} ✓` : choice.label}
            detail={detailOf(choice)}
            selected={choice.isSelected}
            disabled={choice.price === null || choice.isOverStock || state.props.fixedQuantity != null}
            onPress={() => onWeight(choice.quantity)}
            style={{ minHeight: 64 }}
          />
        ))}
      </Grid>
      {stockNote && (
        <Text variant="caption" tone="warning" aria-live="polite">
          {stockNote}
        </Text>
      )}
    </Section>
  );
}
