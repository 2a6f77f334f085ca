import { BUNDLE_PICKER_COPY, bundleChoiceDetail } from '@brivel/sale-rules';
import { Badge, Icon, makeStyles, Picture, Row, sizes, space, Stack, Text, Touchable } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { NOTHING_PICKED, type PickerChoice, type PickerRow, type RowPick } from './bundle-rows';
import { BundleVariantChoices } from './bundle-variant-choices';
import { ProductTags, tagNames } from './product-tags';

interface BundleRowCardProps {
  readonly row: PickerRow;
  readonly pick: RowPick;
  readonly productNames: Readonly<Record<number, string>>;
  readonly expanded: boolean;
  readonly disabled: boolean;
  readonly onToggle: () => void;
  readonly onPick: (pick: RowPick) => void;
}

/** One item of the bundle: what is chosen, and when opened, what else could be. */
export function BundleRowCard({ row, pick, productNames, expanded, disabled, onToggle, onPick }: BundleRowCardProps) {
  const styles = useStyles();
  const { choice, variants } = pick;
  const nameOf = (each: PickerChoice) => each.product.name || productNames[each.productId];
  const name = choice && nameOf(choice);
  const traits = [...tagNames(choice?.product), ...variants.map((variant) => variant.name)].join(' · ');
  return (
    <View style={[styles.card, expanded && styles.openCard]}>
      <Touchable
        aria-label={`Change ${row.label}`}
        aria-expanded={expanded}
        disabled={disabled}
        onPress={onToggle}
        style={styles.head}
      >
        <Row justify="space-between">
          <Text variant="label" tone="muted" style={styles.shrink}>
            {row.label}
          </Text>
          <Badge label={row.required ? 'Required' : 'Optional'} tone={row.required ? 'primary' : 'muted'} />
        </Row>
        <Row gap="md">
          {name ? <Picture name={name} uri={choice.product.imageLink} width={48} height={48} /> : null}
          <Stack grow gap="none">
            <Text variant="subheading" role="none" tone={name ? 'default' : 'muted'}>
              {name || 'No product selected'}
            </Text>
            {traits ? (
              <Text variant="caption" tone="muted">
                {traits}
              </Text>
            ) : null}
          </Stack>
          {choice && (
            <Text variant="strong" tabular>
              {bundleChoiceDetail(choice)}
            </Text>
          )}
          <Icon name={expanded ? 'chevron-up' : 'chevron-down'} tone="muted" />
        </Row>
      </Touchable>
      {expanded && (
        <Stack style={styles.body}>
          <Stack gap="sm" role="radiogroup" aria-label={row.label}>
            {!row.required && (
              <ChoiceLine
                name={BUNDLE_PICKER_COPY.noSelection}
                selected={!choice}
                disabled={disabled}
                onPress={() => onPick(NOTHING_PICKED)}
              />
            )}
            {row.choices.map((each) => {
              const label = nameOf(each) || `Product ${each.productId}`;
              return (
                <ChoiceLine
                  key={each.key}
                  name={label}
                  aria-label={`Choose ${label} for ${row.label}`}
                  detail={bundleChoiceDetail(each)}
                  selected={each.key === choice?.key}
                  disabled={disabled}
                  onPress={() => onPick({ choice: each, variants: [] })}
                >
                  <ProductTags product={each.product} />
                </ChoiceLine>
              );
            })}
          </Stack>
          <BundleVariantChoices
            product={choice?.product}
            selected={variants}
            disabled={disabled}
            onChange={(next) => onPick({ choice, variants: next })}
          />
        </Stack>
      )}
    </View>
  );
}

interface ChoiceLineProps {
  readonly name: string;
  readonly 'aria-label'?: string;
  readonly detail?: string;
  readonly selected: boolean;
  readonly disabled: boolean;
  readonly onPress: () => void;
  readonly children?: ReactNode;
}

function ChoiceLine({ name, detail, selected, children, ...control }: ChoiceLineProps) {
  const styles = useStyles();
  return (
    <Touchable
      {...control}
      role="radio"
      aria-checked={selected}
      style={[styles.choice, selected && styles.chosen]}
      hoverStyle={selected ? styles.chosen : undefined}
    >
      <Stack grow gap="xs">
        <Text variant="strong">{name}</Text>
        {children}
      </Stack>
      {detail ? (
        <Text tone="muted" tabular>
          {detail}
        </Text>
      ) : null}
      <Icon name={selected ? 'check' : 'plus'} tone={selected ? 'primary' : 'muted'} size={20} />
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  card: { borderRadius: 14, borderWidth: 1, borderColor: theme.border, backgroundColor: theme.surface },
  openCard: { borderColor: theme.brandBorderStrong },
  head: { gap: space.xs, padding: space.md, borderRadius: 13 },
  shrink: { flexShrink: 1 },
  body: { padding: space.md, borderTopWidth: 1, borderTopColor: theme.borderLight },
  choice: {
    minHeight: sizes.touch,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.md,
    paddingVertical: space.sm,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
  },
  chosen: { borderColor: theme.primary, backgroundColor: theme.accentLight },
}));
