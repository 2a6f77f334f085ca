/*
 * Shows one group of a product's variants as a grid of options, with a badge that states how many
 * to choose. The chosen variants come from the owner, and a press only reports the group and the
 * variant through onToggle. Groups that allow several choices act as checkboxes with an upper
 * limit, the others as radio buttons. A coupon can turn an option's price into "Included".
 */
import {
  mobileGroupChildren,
  mobileModifierHint,
  mobileModifierLimits,
  mobileVariantId,
  mobileVariantName,
  mobileVariantPrice,
} from '@brivel/catalog';
import { useTranslation } from '@brivel/core';
import type { ProductVariant, ProductVariantGroup } from '@brivel/records';
import type { CouponDefinition } from '@brivel/sale-rules';
import { Badge, Grid, makeStyles, space, Text, Tick, Touchable, useLayout } from '@brivel/ui';
import { memo } from 'react';
import { dollars } from '../../price-label';
import { Section } from './section';

interface OptionGroupProps {
  readonly group: ProductVariantGroup;
  readonly chosen?: readonly ProductVariant[];
  readonly coupon?: CouponDefinition | null;
  readonly onToggle: (group: ProductVariantGroup, variant: ProductVariant) => void;
}

export const OptionGroup = memo(function OptionGroup({ group, chosen = [], coupon, onToggle }: OptionGroupProps) {
  const styles = useStyles();
  const { t } = useTranslation();
  const { isTablet } = useLayout();
  // The second list counts only when the first is null or undefined; an empty first list hides the
  // group.
  if (group.active === false || !(group.variantList ?? group.productVariants)?.length) return null;

  const title = group.variantName || group.name || t('productDetail:selectVariant');
  // The minimum only colours the badge as a warning while too few are chosen; the maximum closes
  // the remaining options.
  const { min, max } = mobileModifierLimits(group);
  const isMultiple = Boolean(group.multiSelected);
  // Compared by id, since the chosen records need not be the same objects as those in the group.
  const chosenIds = chosen.map(mobileVariantId);

  return (
    <Section
      title={title}
      hint={<Badge label={mobileModifierHint(group)} tone={chosen.length < min ? 'warning' : 'muted'} />}
    >
      <Grid role={isMultiple ? 'group' : 'radiogroup'} aria-label={title} columns={isTablet ? 3 : 1} gap="sm">
        {mobileGroupChildren(group).map((variant) => {
          const id = mobileVariantId(variant);
          const isChecked = chosenIds.includes(id);
          // The coupon maps a variant's id to the group it is included in: with "12" mapped to 5,
          // variant 12 reads "Included" in group 5 and shows its price in group 6. NaN equals
          // nothing, so a variant the coupon does not name is not included; a null entry would
          // otherwise become 0.
          const isIncluded = Number(coupon?.allowedVariants?.[String(id)] ?? Number.NaN) === Number(group.id);
          const price = mobileVariantPrice(variant);
          // With a maximum of 2 and two chosen, the unchecked boxes are disabled but the checked
          // ones can still be undone. Radio options stay open at the limit, so that a press can
          // ask for a different one.
          return (
            <Touchable
              key={id}
              role={isMultiple ? 'checkbox' : 'radio'}
              aria-label={mobileVariantName(variant)}
              aria-checked={isChecked}
              disabled={!isChecked && isMultiple && chosen.length >= max}
              onPress={() => onToggle(group, variant)}
              style={[styles.option, isChecked && styles.checked]}
              hoverStyle={isChecked ? styles.checked : styles.hovered}
              pressStyle={styles.checked}
            >
              <Tick checked={isChecked} round={!isMultiple} />
              <Text variant="strong" style={styles.name}>
                {mobileVariantName(variant)}
              </Text>
              <Text variant="caption" tabular tone={isIncluded ? 'success' : price === 0 ? 'muted' : 'default'}>
                {isIncluded ? 'Included' : `+${dollars(price)}`}
              </Text>
            </Touchable>
          );
        })}
      </Grid>
    </Section>
  );
});

/**
 * A checked option uses the checked look on hover too, so pointing at it does not make it seem
 * unselected.
 */
const useStyles = makeStyles((theme) => ({
  option: {
    flexGrow: 1,
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: space.md,
    paddingVertical: 6,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
  },
  // A shadow thickens the outline, since a wider border would move the words.
  checked: {
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
    boxShadow: `inset 0 0 0 1px ${theme.primary}`,
  },
  hovered: { borderColor: theme.brandBorderStrong },
  name: { flex: 1, lineHeight: 19 },
}));
