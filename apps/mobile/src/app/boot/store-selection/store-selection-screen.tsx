import type { StoreRecord } from '@brivel/api';
import { useAuthStore, useTexts } from '@brivel/core';
import { BrivelLogo, ChoiceGroup, EmptyState, FormScreen, Notice, space, type Choice } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useFlow } from '../../flows/use-flow';
import { createStoreSelectionFlow } from './store-selection-flow';
import { storeSelectionTexts } from './store-selection-texts';

const WIDTH = 560;

export interface StoreSelectionScreenProps {
  readonly stores: readonly StoreRecord[];
  readonly onSelected: () => void;
}

export function StoreSelectionScreen({ stores, onSelected }: StoreSelectionScreenProps) {
  const t = useTexts(storeSelectionTexts);
  const [flow, { applyingId, error }] = useFlow(createStoreSelectionFlow);
  const selectedId = useAuthStore((account) => account.storeId);

  const options = stores.flatMap(({ id, storeName, address }): Choice<number>[] => {
    if (id == null) return [];
    const label = storeName || t.unnamed(id);
    return [{ value: id, label, description: address || t.noAddress, icon: 'store', busy: id === applyingId }];
  });

  return (
    <FormScreen width={WIDTH} title={t.title} subtitle={t.intro} above={<BrivelLogo width={88} style={styles.logo} />}>
      {options.length > 0 ? (
        <ChoiceGroup
          aria-label={t.title}
          options={options}
          value={selectedId}
          disabled={applyingId !== null}
          onChange={(storeId) => void flow.choose(storeId, onSelected)}
        />
      ) : (
        <EmptyState icon="store" title={t.noStores} />
      )}
      <Notice kind="error" message={error} />
    </FormScreen>
  );
}

const styles = StyleSheet.create({ logo: { alignSelf: 'center', marginVertical: space.sm } });
