import type { RldComplianceTypeMapping } from '@brivel/api';
import { Badge, Chip, Row, Stack, Text } from '@brivel/ui';
import { CardSection, ErrorText, Inset, type SectionProps } from './card-blocks';

const CATEGORIES = [
  { code: 'FLOWER', label: 'Flower' },
  { code: 'CONCENTRATE', label: 'Concentrate' },
  { code: 'EDIBLE_THC', label: 'Edible THC' },
  { code: 'TOPICAL', label: 'Topical' },
  { code: 'IMMATURE_PLANT', label: 'Plant' },
];

const SOURCES: Readonly<Record<string, string>> = { ADMIN: 'Admin mapping', BUILT_IN: 'Built-in mapping' };

export function ValidatorsSection({ card, state }: SectionProps) {
  return (
    <CardSection
      eyebrow="PRODUCT RULES"
      badge={<Badge label={String(state.mappings.length)} />}
      title="Product type validators"
      text="Connect each DAV2I product type to the legal purchase-limit category used now and on future inventory refreshes."
    >
      {state.mappings.map((mapping) => (
        <ValidatorRow key={mapping.productType} card={card} state={state} mapping={mapping} />
      ))}
      <ErrorText message={state.mappingError} />
    </CardSection>
  );
}

function ValidatorRow({ card, state, mapping }: SectionProps & { readonly mapping: RldComplianceTypeMapping }) {
  const { productType, mappingSource, affectedInventoryCount: count } = mapping;
  const isSaving = state.savingMappingType === productType;
  return (
    <Inset>
      <Row align="flex-start">
        <Stack grow gap="none">
          <Text variant="strong">{productType}</Text>
          <Text variant="caption" tone="muted">
            {`${count} inventory record${count === 1 ? '' : 's'} · ${SOURCES[mappingSource] ?? 'Needs mapping'}`}
          </Text>
        </Stack>
        {mappingSource === 'UNMAPPED' ? (
          <Badge label="Needs mapping" tone="warning" />
        ) : (
          <Badge label="Active" tone="success" />
        )}
      </Row>
      <Row wrap role="radiogroup" aria-label={productType}>
        {CATEGORIES.map(({ code, label }) => {
          const selected = code === mapping.complianceCategory;
          return (
            <Chip
              key={code}
              aria-label={`${productType}: ${label} validator`}
              label={isSaving && !selected ? 'Saving…' : label}
              selected={selected}
              disabled={selected || state.savingMappingType !== null}
              disabledStyle={selected ? UNFADED : undefined}
              onPress={() => void card.saveComplianceMapping(mapping, code)}
            />
          );
        })}
      </Row>
    </Inset>
  );
}

/** The chosen category takes no press, but it is the one that holds. */
const UNFADED = { opacity: 1 };
