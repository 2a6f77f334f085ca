import type { RldPackageRecord } from '@brivel/api';
import { isRepairingProfiles, repairableRecords } from '@brivel/regulator';
import { isRldProfilePriceDeferred, RLD_PROFILE_PRICE_AT_CART_MESSAGE } from '@brivel/sale-rules';
import { Spinner, Stack, Text } from '@brivel/ui';
import { ActionButton, ErrorText, Inset, type SectionProps } from './card-blocks';

const MOST_SHOWN = 30;

export function MissingProfiles({ card, state, count }: SectionProps & { readonly count: number }) {
  const { affectedRecords, affectedLoading, affectedError, repairAllProgress: progress } = state;
  const repairable = repairableRecords(state).length;
  return (
    <>
      <Stack gap="xs">
        <Text variant="strong">
          {count === 1
            ? '1 RLD inventory record needs compliance profile'
            : `${count} RLD inventory records need compliance profiles`}
        </Text>
        <Text tone="muted">
          One product can have several inventory records. Products without a price complete price and compliance setup
          when first added to the cart in POS. Repair here is for products that already have a price.
        </Text>
      </Stack>
      {affectedLoading && <Spinner />}
      <ErrorText message={affectedError && `Affected products could not be loaded: ${affectedError}`} />
      {!affectedLoading && !affectedError && affectedRecords.length === 0 && (
        <Text tone="muted">Refresh readiness to load the affected inventory records.</Text>
      )}
      {state.status?.canSelfConfigure && (repairable > 0 || progress) ? (
        <ActionButton
          variant="ghost"
          icon="wrench"
          label={
            progress
              ? `Repairing profiles ${progress.completed} of ${progress.total}…`
              : `Repair all ${repairable} profiles`
          }
          disabled={isRepairingProfiles(state)}
          onPress={() => void card.repairAllMissingProfiles()}
        />
      ) : null}
      {affectedRecords.slice(0, MOST_SHOWN).map((record) => (
        <AffectedRecord key={record.inventoryId} card={card} state={state} record={record} />
      ))}
      {affectedRecords.length > MOST_SHOWN && (
        <Text>
          {`Showing ${MOST_SHOWN} of ${affectedRecords.length} records. Repair these and refresh readiness to see the rest.`}
        </Text>
      )}
      <Text tone="muted">
        Open POS and select the product to set its price when adding it to the cart. If RLD package details are invalid,
        correct them in DAV2I and refresh RLD inventory. Product type mappings can be updated below.
      </Text>
    </>
  );
}

function AffectedRecord({ card, state, record }: SectionProps & { readonly record: RldPackageRecord }) {
  const id = record.inventoryId;
  const message = state.repairMessages[id];
  const lacksOnlyPrice = isRldProfilePriceDeferred(message);
  const busy = state.repairingInventoryId === id;
  const content = `${record.packageContentQuantity ?? 'No amount'} ${record.packageContentUnit || record.saleUnit}`;
  return (
    <Inset>
      <Stack gap="none">
        <Text variant="strong">{record.productName || `Inventory ${id}`}</Text>
        <Text variant="caption" tone="muted">{`Inventory ID ${id} · ${record.productType || 'No product type'}`}</Text>
        <Text variant="caption" tone="muted">
          {`RLD package: ${content} · ${record.totalThcMgPerPackage ?? 'No'} mg THC/package`}
        </Text>
      </Stack>
      {lacksOnlyPrice && <Text>{RLD_PROFILE_PRICE_AT_CART_MESSAGE}</Text>}
      {message && !lacksOnlyPrice ? (
        <Text role="alert" tone="danger">
          {message}
        </Text>
      ) : null}
      {state.status?.canSelfConfigure && !lacksOnlyPrice ? (
        <ActionButton
          variant="ghost"
          label={`Repair compliance profile for inventory ${id}`}
          busy={busy}
          busyLabel={`Repairing inventory ${id}…`}
          disabled={isRepairingProfiles(state) && !busy}
          onPress={() => void card.repairMissingProfile(id)}
        />
      ) : null}
    </Inset>
  );
}
