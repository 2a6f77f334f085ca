/*
 * Lists the add-ons a product offers, each with its price and a stepper for its count. The
 * component keeps no counts itself: a press reports the add-on's id and a step of 1 or -1, and the
 * new count comes back through the props.
 */
import { useTranslation } from '@brivel/core';
import { textOf } from '@brivel/core/values';
import type { ProductAddOn } from '@brivel/records';
import { Grid, makeStyles, QuantityStepper, space, Stack, Text, useLayout } from '@brivel/ui';
import { memo } from 'react';
import { View } from 'react-native';
import { dollars } from '../../price-label';
import { Section } from './section';

interface AddOnsProps {
  readonly addOns?: readonly ProductAddOn[] | null;
  /**
   * Keyed by the numeric id; a missing entry means none chosen.
   */
  readonly counts: ReadonlyMap<number, number>;
  readonly onStep: (addOnId: number, step: 1 | -1) => void;
}

/**
 * Because of memo, a count changed inside the same Map would not be drawn; the owner has to pass a
 * new Map.
 */
export const AddOns = memo(function AddOns({ addOns, counts, onStep }: AddOnsProps) {
  const styles = useStyles();
  const { t } = useTranslation();
  const { isTablet } = useLayout();
  // Only an explicit false hides an add-on, so one without the field is offered.
  const offered = (addOns ?? []).filter((addOn) => addOn.active !== false);
  if (offered.length === 0) return null;

  return (
    <Section title={t('productDetail:selectAddons')}>
      <Grid columns={isTablet ? 2 : 1} gap="sm">
        {offered.map((addOn) => {
          // Converted once, so that the lookup in counts and the id given to onStep agree even if
          // the record holds it as text.
          const id = Number(addOn.id);
          const name = textOf(addOn.addOnName);
          const count = counts.get(id) ?? 0;
          return (
            <View key={id} style={[styles.row, count > 0 && styles.chosen]}>
              <Stack gap="none" grow>
                <Text variant="strong">{name}</Text>
                <Text variant="caption" tone="muted" tabular>
                  {dollars(addOn.addOnPrice)}
                </Text>
              </Stack>
              <QuantityStepper
                label={`Quantity of ${name}`}
                value={count}
                onDecrease={() => onStep(id, -1)}
                onIncrease={() => onStep(id, 1)}
              />
            </View>
          );
        })}
      </Grid>
    </Section>
  );
});

/**
 * The inner shadow of a chosen row makes its outline look thicker without changing the row's size.
 */
const useStyles = makeStyles((theme) => ({
  row: {
    flexGrow: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    padding: 6,
    paddingLeft: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
  },
  chosen: {
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
    boxShadow: `inset 0 0 0 1px ${theme.primary}`,
  },
}));
