import { marketingOfferTerms } from '@brivel/marketing';
import type { MarketingOffer } from '@brivel/records';
import { BusyState, Button, Card, EmptyState, Notice, plainMoney, Sheet, Stack, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow } from '../../common';
import { createPersonalOffersFlow } from './personal-offers-flow';

export interface PersonalOffersPanelProps {
  readonly guestId: number;
  readonly storeId: number;
  /** Without it the list only tells. */
  readonly onSelect?: (code: string) => unknown;
}

/** A button, and the sheet of offers that it opens. Another guest or store closes the sheet. */
export function PersonalOffersPanel(props: PersonalOffersPanelProps) {
  return <GuestOffers key={`${props.guestId}:${props.storeId}`} {...props} />;
}

function GuestOffers({ guestId, storeId, onSelect }: PersonalOffersPanelProps) {
  const [flow, { phase, offers }] = useFlow(() => createPersonalOffersFlow(guestId, storeId));
  useEffect(() => flow.close, [flow]);

  function select(code: string) {
    if (flow.getState().phase !== 'listed') return;
    flow.close();
    onSelect?.(code);
  }

  return (
    <>
      <Button variant="secondary" icon="gift" label="Available offers" onPress={() => void flow.open()} />
      <Sheet
        visible={phase !== 'closed'}
        title="Available offers"
        onClose={flow.close}
        closeLabel={null}
        footer={<Button variant="secondary" label="Close" aria-label="Close available offers" onPress={flow.close} />}
      >
        {phase === 'loading' && <BusyState message="Loading available offers…" />}
        {phase === 'failed' && <Notice kind="error" message="Could not load available offers. Close and try again." />}
        {phase === 'listed' && offers.length === 0 && (
          <EmptyState icon="gift" title="No available offers at this store." />
        )}
        {offers.map((offer) => (
          <OfferCard key={offer.code} offer={offer} onSelect={onSelect && (() => select(offer.code))} />
        ))}
      </Sheet>
    </>
  );
}

function OfferCard({ offer, onSelect }: { readonly offer: MarketingOffer; readonly onSelect?: () => void }) {
  const uses = offer.remainingUses === -1 ? 'Unlimited visits' : `${offer.remainingUses} uses left`;
  return (
    <Card>
      <Stack gap="xs">
        <Text variant="subheading">
          {`${offer.productName} · ${plainMoney(offer.price)}${offer.terms?.quantityEach ? ' each' : ''}`}
        </Text>
        <Text variant="caption" tone="muted">{`${marketingOfferTerms(offer)} · ${uses}`}</Text>
      </Stack>
      {onSelect ? (
        <Button label="Select offer" aria-label={`Select ${offer.productName}`} onPress={onSelect} />
      ) : (
        <Text variant="caption">Start an order to select this offer.</Text>
      )}
    </Card>
  );
}
