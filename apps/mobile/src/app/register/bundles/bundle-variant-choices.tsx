import type { ProductDetail, ProductVariant, ProductVariantGroup } from '@brivel/records';
import { Chip, Row, Stack, Text } from '@brivel/ui';
import type { VariantPick } from './bundle-rows';

export interface BundleVariantChoicesProps {
  readonly product: ProductDetail | null | undefined;
  readonly selected: readonly VariantPick[];
  readonly disabled: boolean;
  readonly onChange: (selected: readonly VariantPick[]) => void;
}

const isActive = (entry: ProductVariantGroup | ProductVariant) => entry.active !== false;

function optionsOf(group: ProductVariantGroup): VariantPick[] {
  return (group.variantList ?? group.productVariants ?? []).filter(isActive).map(({ variantModel: model, ...own }) => ({
    groupId: Number(group.id),
    variantId: Number(model?.id ?? own.id),
    name: model?.variantName || model?.name || own.variantName || own.name || 'Option',
  }));
}

/** None is required, and there is no most. */
export function BundleVariantChoices({ product, selected, disabled, onChange }: BundleVariantChoicesProps) {
  const entryOf = (option: VariantPick) =>
    selected.find((each) => each.groupId === option.groupId && each.variantId === option.variantId);

  function tap(group: ProductVariantGroup, option: VariantPick) {
    if (!group.multiSelected) return onChange([...selected.filter((each) => each.groupId !== option.groupId), option]);
    const entry = entryOf(option);
    onChange(entry ? selected.filter((each) => each !== entry) : [...selected, option]);
  }

  return (product?.productVariantGroups ?? []).filter(isActive).map((group) => {
    const options = optionsOf(group);
    if (options.length === 0) return null;
    const name = group.name || group.variantName || 'Choose option';
    return (
      <Stack key={group.id} gap="sm">
        <Text variant="label" tone="muted">{`${name} · deal price stays the same`}</Text>
        <Row wrap role={group.multiSelected ? 'group' : 'radiogroup'} aria-label={name}>
          {options.map((option) => (
            <Chip
              key={option.variantId}
              role={group.multiSelected ? 'checkbox' : 'radio'}
              label={option.name}
              selected={entryOf(option) !== undefined}
              disabled={disabled}
              onPress={() => tap(group, option)}
            />
          ))}
        </Row>
      </Stack>
    );
  });
}
