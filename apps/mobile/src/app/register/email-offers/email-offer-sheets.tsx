import { useStore } from '@brivel/core';
import type { EmailOfferResolution } from '@brivel/records';
import type { EmailOfferFulfillmentView } from '@brivel/register';
import { useState } from 'react';
import { useRegisterFields } from '../sale-register';
import type { OfSale } from '../sale-screen/sale-screen-flow';
import { EmailOfferFulfillmentModal } from './email-offer-fulfillment-modal';
import { EmailOfferRedeemer } from './email-offer-redeemer';

export function EmailOfferSheets({ sale }: OfSale) {
  const resolved = useStore(sale.offerLookup, (state) => state.resolved);
  const group = useStore(sale.register, (view) => view.emailOfferFulfillment);
  return (
    <>
      {resolved && <Review key={resolved.offer.code} sale={sale} resolved={resolved} />}
      {group && <Fulfillment key={group.offerCodes.join('|')} sale={sale} group={group} />}
    </>
  );
}

function Review({ sale: { register, offerLookup }, resolved }: OfSale & { readonly resolved: EmailOfferResolution }) {
  const { ticketCart, selectedGuest } = useRegisterFields(register, 'ticketCart', 'selectedGuest');
  const [refusal, setRefusal] = useState<string | null>(null);

  async function redeem(lineId: string | undefined, customerId: number | null) {
    const isCurrent = () => offerLookup.isCurrentOffer(resolved);
    if (await register.actions.onRedeemMarketingOffer(resolved, lineId, customerId, isCurrent)) offerLookup.close();
    else setRefusal(register.getState().error);
  }

  return (
    <EmailOfferRedeemer
      resolved={resolved}
      cart={ticketCart}
      customerId={selectedGuest?.id ?? null}
      refusal={refusal}
      onClose={offerLookup.close}
      onSelectProduct={offerLookup.chooseProduct}
      onRedeem={redeem}
    />
  );
}

function Fulfillment({ sale: { register }, group }: OfSale & { readonly group: EmailOfferFulfillmentView }) {
  const view = useRegisterFields(register, 'tables', 'error');
  return (
    <EmailOfferFulfillmentModal
      {...view}
      orderTypes={group.orderTypes}
      dineInOnly={group.dineInOnly}
      onCancel={register.actions.onCloseProductDetail}
      onConfirm={register.actions.onConfirmEmailOfferFulfillment}
    />
  );
}
