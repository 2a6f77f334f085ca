import { Button, Card, Notice, Spinner, Text } from '@brivel/ui';
import { useLayoutEffect, useState } from 'react';
import { View } from 'react-native';
import { useFlow } from '../../common';
import { RadioList } from '../radio-list';
import { SummaryBox } from '../summary-box';
import { createConnectionFlow } from './connection-flow';
import { RLD_PURCHASE_LIMIT_CATEGORIES, type RldTypedItem } from './product-type';

interface ConnectionProps extends RldTypedItem {
  readonly storeId: number;
  /** Awaited; its failure is shown in the panel. */
  readonly onConnected: () => unknown;
  readonly onEditPackage?: () => void;
  readonly defaultOpen?: boolean;
  /** Told where a panel that started open stands in its parent, so that it can be scrolled to. */
  readonly onReveal?: (y: number) => void;
}

/** Connects a product type that the regulator could not place to a purchase limit, for the whole store. */
export function MobileRldProductTypeConnection(props: ConnectionProps) {
  const { storeId, inventoryId, productType, onEditPackage, defaultOpen = false, onReveal } = props;
  const [flow, { mapping, category, loading, connecting, error }] = useFlow(createConnectionFlow);
  const [isOpen, setOpen] = useState(defaultOpen);
  useLayoutEffect(() => {
    if (isOpen) void flow.load(storeId, productType);
    return flow.dropLoad;
  }, [flow, isOpen, storeId, productType]);

  const choice = mapping && (
    <>
      <Text tone="muted">
        {`${mapping.affectedInventoryCount} inventory records use this type. Check the quantity and unit in one package before connecting.`}
      </Text>
      <Text variant="subheading">Purchase-limit category</Text>
      <RadioList
        label="Purchase-limit category"
        options={RLD_PURCHASE_LIMIT_CATEGORIES}
        value={category}
        disabled={connecting}
        onChange={flow.choose}
      />
      <Button
        label={connecting ? 'Checking connection…' : 'Save connection & check product'}
        disabled={connecting || !category}
        onPress={() => void flow.connect(storeId, inventoryId, props.onConnected)}
      />
    </>
  );

  return (
    <View onLayout={({ nativeEvent }) => defaultOpen && onReveal?.(nativeEvent.layout.y)}>
      <Card>
        <Button
          variant="secondary"
          label={isOpen ? 'Hide RLD connection' : 'Connect RLD product type'}
          disabled={connecting}
          onPress={() => setOpen(!isOpen)}
        />
        {isOpen && (
          <>
            <SummaryBox heading="RLD product type">{productType}</SummaryBox>
            <Text>
              Choose the purchase-limit category for this type. This connection applies to matching products in this
              store and future inventory refreshes.
            </Text>
            {loading && (
              <View accessible role="progressbar" aria-label="Loading RLD connection">
                <Spinner />
              </View>
            )}
            {choice}
            {onEditPackage ? (
              <Button
                variant="secondary"
                label="Review package quantity & unit"
                disabled={connecting || loading}
                onPress={onEditPackage}
              />
            ) : (
              <Text tone="muted">Review the package quantity and unit above, then retry Save.</Text>
            )}
            {error ? (
              <Notice kind="error" message={error}>
                <Text tone="muted">A store owner or user with RLD management permission can save this connection.</Text>
                {!mapping && (
                  <Button
                    variant="quiet"
                    label="Retry loading connection"
                    onPress={() => void flow.load(storeId, productType)}
                  />
                )}
              </Notice>
            ) : null}
          </>
        )}
      </Card>
    </View>
  );
}
