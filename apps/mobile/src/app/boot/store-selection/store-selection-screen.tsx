import type { StoreRecord } from '@brivel/api';
import { useAuthStore } from '@brivel/core';
import { BrivelLogo, ChoiceGroup, EmptyState, FormScreen, Notice, space, type Choice } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useFlow } from '../../common';
import { RetryOrSignOut } from '../ways-on';
import { createStoreSelectionFlow } from './store-selection-flow';

const WIDTH = 560;

export interface StoreSelectionScreenProps {
  readonly stores: readonly StoreRecord[];
  readonly onSelected: () => void;
}

export function StoreSelectionScreen({ stores, onSelected }: StoreSelectionScreenProps) {
  const [flow, { applyingId, error }] = useFlow(createStoreSelectionFlow);
  const selectedId = useAuthStore((account) => account.storeId);

  const options = stores.flatMap(({ id, storeName, address }): Choice<number>[] => {
    if (id == null) return [];
    const label = storeName || `Store ${id}`;
    return [{ value: id, label, description: address || 'No address', icon: 'store', busy: id === applyingId }];
  });

  return (
    <FormScreen
      width={WIDTH}
      title="Select store"
      subtitle="Choose the active store for this Android register."
      above={<BrivelLogo width={88} style={styles.logo} />}
    >
      {options.length > 0 ? (
        <ChoiceGroup
          aria-label="Select store"
          options={options}
          value={selectedId}
          disabled={applyingId !== null}
          onChange={(storeId) => void flow.choose(storeId, onSelected)}
        />
      ) : (
        <>
          <EmptyState
            icon="store"
            title="No stores are available for this workspace."
            // A list that couldn't be read looks the same here.
            message="If you expected some, check the connection and try again."
          />
          <RetryOrSignOut />
        </>
      )}
      <Notice kind="error" message={error} />
    </FormScreen>
  );
}

const styles = StyleSheet.create({ logo: { alignSelf: 'center', marginVertical: space.sm } });
