import { askToConfirm, tell } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { marketingOfferCustomerName, marketingOfferPriceAdvisoryText } from '@brivel/marketing';
import type { CartLineItem, EmailOfferResolution } from '@brivel/records';
import { Badge, Button, Grid, Notice, OptionButton, Row, Sheet, space, Stack, Text, useLayout } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useBusyWork } from '../use-busy-work';
import { EXTRAS_APPLY, OfferCard, OfferDetails } from './offer-cards';
import { reviewOffer } from './offer-review';
import { SpecialsFooter } from './specials-footer';

export interface EmailOfferRedeemerProps {
  readonly resolved: EmailOfferResolution | null;
  readonly cart: readonly CartLineItem[];
  /** The ticket's guest. */
  readonly customerId: number | null;
  /** Why the register refused the last try. Its own line lies behind this sheet. */
  readonly refusal?: string | null;
  readonly onClose: () => void;
  /** Without a line, the offered product is to be added. */
  readonly onRedeem: (lineId: string | undefined, customerId: number | null) => Promise<unknown>;
  readonly onSelectProduct?: (productId: number) => Promise<unknown>;
}

const TWO_COLUMNS_MIN_WIDTH = 720;

export function EmailOfferRedeemer({ resolved, ...props }: EmailOfferRedeemerProps) {
  return resolved && <ReviewSheet {...props} resolved={resolved} />;
}

function mayReplaceCustomer(name: string): Promise<boolean> {
  return askToConfirm({
    title: 'Replace ticket customer?',
    message: `Attach ${name} and their email offer instead of the current customer?`,
    confirm: 'Replace customer',
  });
}

function applyLabelOf({ name, variants = [], quantity }: CartLineItem): string {
  const options = variants.map((variant) => variant.name).join(', ');
  return `Apply to ${name}${options ? ` · ${options}` : ''} (${quantity})`;
}

function instructionsFor(isGroup: boolean): string {
  const options = isGroup
    ? 'Choose each item’s options, then confirm the order type. All specials are added together.'
    : 'Choose the product options before the special is added.';
  return `Select this guest and add the qualifying paid items. Scan their reward QR or enter the cashier code. ${options} Complete checkout to redeem; saving the ticket does not use the reward. Cancel keeps the ticket unchanged.`;
}

function ReviewSheet(props: EmailOfferRedeemerProps & { readonly resolved: EmailOfferResolution }) {
  const { resolved, customerId, onClose, onSelectProduct } = props;
  const review = reviewOffer(resolved, props.cart);
  const { isGroup, members } = review;
  const guestName = marketingOfferCustomerName(resolved.customer);
  const { width, isShort } = useLayout();
  const hasTwoColumns = width >= TWO_COLUMNS_MIN_WIDTH && isGroup;
  const [busy, run] = useBusyWork();

  async function apply(lineId?: string) {
    const isOtherGuest = customerId !== null && customerId !== resolved.customer.id;
    if (isOtherGuest && !(await mayReplaceCustomer(guestName))) return;
    await run(() => props.onRedeem(lineId, customerId)).catch((error: unknown) =>
      tell('Email special unavailable', errorMessage(error, 'Could not apply this email special.')),
    );
  }

  const chooseGift = (productId: number) =>
    run(() => onSelectProduct?.(productId)).catch((error: unknown) =>
      tell('Gift unavailable', errorMessage(error, 'Choose another gift or ask staff for assistance.')),
    );

  return (
    <Sheet
      visible
      width={hasTwoColumns ? 'page' : 'form'}
      eyebrow={
        !isShort && (
          <Text variant="eyebrow" tone="primary">
            {isGroup ? 'EMAIL SPECIALS' : 'EMAIL SPECIAL'}
          </Text>
        )
      }
      title={guestName}
      subtitle={resolved.manualCode ? `${isShort ? 'Code' : 'Cashier code'}: ${resolved.manualCode}` : undefined}
      actions={
        review.dineInOnly && (
          <Stack style={styles.badge}>
            <Badge label="DINE-IN ONLY" tone="warning" />
          </Stack>
        )
      }
      onClose={busy ? undefined : onClose}
      closeLabel={null}
      keepOnTapOutside
      footer={
        <SpecialsFooter
          note={EXTRAS_APPLY}
          cancelLabel="Cancel email special"
          onCancel={onClose}
          label={isGroup ? 'Configure linked specials' : 'Add special to cart'}
          busy={busy}
          busyLabel="Checking offer…"
          disabled={review.isOnTicket || review.groupError !== null}
          onPress={() => void apply()}
        />
      }
    >
      <Notice kind="error" message={props.refusal} />
      {review.dineInOnly && <Text tone="warning">To-go, pickup and delivery excluded.</Text>}
      {review.advisories.length > 0 && (
        <Notice kind="warning" title="A lower-priced special is available">
          <Stack role="alert" gap="sm">
            {review.advisories.map((advisory, index) => (
              <Text key={index}>{marketingOfferPriceAdvisoryText(advisory)}</Text>
            ))}
            <Text>
              You can cancel this email offer and choose the scheduled special from the menu. Nothing changes
              automatically.
            </Text>
            <Button variant="secondary" label="Cancel and review menu" disabled={busy} onPress={onClose} />
          </Stack>
        </Notice>
      )}
      <Grid columns={hasTwoColumns ? 2 : 1} gap="sm">
        {members.map(({ offer }) => (
          <OfferCard key={offer.code} offer={offer} />
        ))}
      </Grid>
      <Text variant="caption" tone="muted">
        {instructionsFor(isGroup)}
      </Text>
      {review.gifts.length > 0 && (
        <Stack gap="sm">
          <Text variant="subheading">Choose one gift</Text>
          <Text variant="caption" tone="muted">
            One gift total with this offer code. If unavailable, ask staff for assistance with an alternative.
          </Text>
          {review.gifts.map(({ productId, name, available }) => (
            <Row key={productId}>
              <OptionButton
                label={available === false ? `${name} · unavailable` : name}
                selected={productId === resolved.offer.productId}
                disabled={busy || !onSelectProduct || available === false}
                onPress={() => void chooseGift(productId)}
              />
            </Row>
          ))}
        </Stack>
      )}
      <OfferDetails key={resolved.offer.code} members={members} disabled={busy} />
      {review.eligibleLines.map((line) => (
        <Button
          key={line.lineId}
          variant="secondary"
          label={applyLabelOf(line)}
          aria-label={`Apply to ${line.name}`}
          disabled={busy}
          onPress={() => void apply(line.lineId)}
        />
      ))}
      <Notice kind="error" message={review.groupError} />
      {review.isOnTicket && (
        <Notice
          kind="warning"
          message="A linked special is already on this ticket. Edit or remove the offered items before scanning this group again."
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({ badge: { marginTop: space.md } });
