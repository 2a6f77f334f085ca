import { marketingOfferPurchaseRequirement, marketingOfferTerms, marketingOfferToppingNames } from '@brivel/marketing';
import type { EmailOfferResolution, MarketingOffer } from '@brivel/records';
import { plainMoney, Row, sizes, Stack, Text, Touchable } from '@brivel/ui';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { InsetBox } from '../inset-box';

export const EXTRAS_APPLY = 'Paid extras and taxes apply. Points are earned after checkout.';

function allowanceOf({ price, remainingUses, terms }: MarketingOffer): string {
  const item = price === 0 ? 'One free item' : 'One offered item';
  if (remainingUses === -1 || terms?.maxUsesPerGuest === 0) return `${item} per visit`;
  return `${item} · ${remainingUses} ${remainingUses === 1 ? 'use' : 'uses'} left`;
}

export function OfferCard({ offer }: { readonly offer: MarketingOffer }) {
  const isEach = Boolean(offer.terms?.quantityEach);
  const requirement = marketingOfferPurchaseRequirement(offer.terms);
  return (
    <InsetBox gap="xs">
      <Row justify="space-between" align="baseline">
        <Text variant="subheading" style={styles.name}>
          {offer.productName}
        </Text>
        <Text variant="heading" role="none" tone="success" tabular>
          {`${offer.price === 0 ? 'FREE' : plainMoney(offer.price)}${isEach ? ' each' : ''}`}
        </Text>
      </Row>
      {!isEach && <Text tone="muted">{allowanceOf(offer)}</Text>}
      {requirement ? <Text>{requirement}</Text> : null}
    </InsetBox>
  );
}

interface OfferDetailsProps {
  readonly members: readonly EmailOfferResolution[];
  readonly disabled: boolean;
}

export function OfferDetails({ members, disabled }: OfferDetailsProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Stack gap="sm">
      <Touchable
        aria-label="Offer details"
        aria-expanded={isOpen}
        disabled={disabled}
        onPress={() => setOpen(!isOpen)}
        style={styles.toggle}
      >
        <Text variant="strong" tone="primary">
          {isOpen ? 'Hide offer details −' : 'Offer details +'}
        </Text>
      </Touchable>
      {isOpen &&
        members.map((member) => <MemberTerms key={member.offer.code} member={member} named={members.length > 1} />)}
      {isOpen && (
        <Text variant="caption" tone="muted">
          {EXTRAS_APPLY}
        </Text>
      )}
    </Stack>
  );
}

function MemberTerms({
  member: { offer, product },
  named,
}: {
  readonly member: EmailOfferResolution;
  readonly named: boolean;
}) {
  const uses = offer.remainingUses === -1 ? 'Unlimited visits' : `${offer.remainingUses} uses left`;
  const toppings = offer.terms?.toppingGroupId ? marketingOfferToppingNames(product, offer).join(' or ') : '';
  return (
    <Stack gap="xs">
      {named && <Text variant="strong">{offer.productName}</Text>}
      {offer.terms?.customerWording ? <Text>{offer.terms.customerWording}</Text> : null}
      <Text variant="caption" tone="muted">{`${marketingOfferTerms(offer)} · ${uses}`}</Text>
      {toppings ? <Text variant="caption">{toppings}</Text> : null}
    </Stack>
  );
}

const styles = StyleSheet.create({
  name: { flex: 1 },
  toggle: { minHeight: sizes.touch, justifyContent: 'center', alignSelf: 'flex-start', borderRadius: 8 },
});
