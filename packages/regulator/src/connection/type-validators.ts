import { brivelApi, readRldComplianceTypeMappings, type RldComplianceTypeMapping } from '@brivel/api';
import { createLatest } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import { hasRldProductionConnection } from '@brivel/sale-rules';
import type { RldConnectionState } from './card-state';
import type { CardWork } from './card-work';
import { fetchReadiness } from './readiness';

const mayMapTypes = ({ status }: RldConnectionState): boolean =>
  hasRldProductionConnection(status) && status?.canSelfConfigure === true;

/** Keeps the mappings loaded for as long as the store is connected and its user may change them. */
export function followTypeMappings(card: CardWork): Stop {
  const loads = createLatest();

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    if (!mayMapTypes(card.getState())) return card.setState({ mappings: [] });
    try {
      const reply = await brivelApi.cannabisCompliance.rldComplianceTypeMappings(card.storeId);
      if (isCurrent()) card.setState({ mappings: readRldComplianceTypeMappings(reply) ?? [], mappingError: null });
    } catch (error) {
      if (isCurrent()) card.setState({ mappingError: errorMessage(error, 'Compliance mappings could not be loaded.') });
    }
  }

  const stopWatching = card.subscribe((state, previous) => {
    if (mayMapTypes(state) !== mayMapTypes(previous)) void load();
  });
  void load();
  return () => {
    loads.cancel();
    stopWatching();
  };
}

export function typeValidators(card: CardWork) {
  async function saveComplianceMapping({ productType }: RldComplianceTypeMapping, category: string): Promise<void> {
    if (card.getState().savingMappingType !== null) return;
    await card.act({
      before: { savingMappingType: productType, mappingError: null },
      async steps(wait) {
        const mapping = { productType, complianceCategory: category };
        const reply = await wait(brivelApi.cannabisCompliance.saveRldComplianceTypeMapping(card.storeId, mapping));
        card.setState({ mappings: readRldComplianceTypeMappings(reply) ?? [] });
        await fetchReadiness(card, wait);
      },
      failed: (error) => ({ mappingError: errorMessage(error, 'The compliance mapping could not be saved.') }),
      after: { savingMappingType: null },
    });
  }

  return { saveComplianceMapping };
}
