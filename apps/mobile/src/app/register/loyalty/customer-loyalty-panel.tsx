/*
 * Shows a guest's points and up to three rewards for the cart, or the one reward already applied
 * with a button to remove it. Two effects drive the loyalty flow: the first asks for the balance
 * and the rewards, and what it stores makes the second ask what they are worth on this cart. The
 * panel doesn't keep the applied reward itself. It reports a choice, or null for a removal, and
 * shows whatever comes back as `loyaltyRedemption`.
 */
import type { CartLineItem, LoyaltyRedemption } from '@brivel/records';
import { Badge, Button, OptionButton, plainMoney, Row, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useFlow } from '../../common';
import { FinePrint } from '../fine-print';
import { InsetBox } from '../inset-box';
import { createLoyaltyFlow, type LoyaltyGuest, type RewardChoice } from './loyalty-flow';

/**
 * Used for the list and for the notice on an applied reward alike, so that the notice only speaks
 * of a reward that would be offered again.
 */
const MOST_OPTIONS = 3;

export interface CustomerLoyaltyPanelProps {
  readonly selectedGuest: LoyaltyGuest | null;
  readonly cart: readonly CartLineItem[];
  readonly businessType: string;
  readonly operatingStoreId: number | null;
  readonly loyaltyRedemption: LoyaltyRedemption | null;
  readonly onApplyLoyaltyReward: (reward: LoyaltyRedemption | null) => void;
}

export function CustomerLoyaltyPanel({ selectedGuest, ...props }: CustomerLoyaltyPanelProps) {
  // Each guest starts afresh, so that nobody is offered what the guest before had points for.
  return selectedGuest && <GuestRewards key={selectedGuest.id} {...props} guest={selectedGuest} />;
}

/**
 * An eligible reward reads like "100 pts - $0.30". Any other shows the service's reason, or "200
 * pts required" when that is missing or empty.
 */
function termsOf({ eligible, pointsRequired, discountAmount, reason }: RewardChoice): string {
  return eligible
    ? `${pointsRequired} pts - ${plainMoney(discountAmount)}`
    : reason || `${pointsRequired} pts required`;
}

function GuestRewards(props: Omit<CustomerLoyaltyPanelProps, 'selectedGuest'> & { readonly guest: LoyaltyGuest }) {
  const { cart, businessType, operatingStoreId, loyaltyRedemption: applied, onApplyLoyaltyReward } = props;
  const { id, loyaltyPoints } = props.guest;
  const [flow, { balance, rewards, options, ...state }] = useFlow(() => createLoyaltyFlow(loyaltyPoints));
  // The fetched balance counts first, then the points known from the guest, then 0. The preview
  // needs a number, while the badge keeps the null and says that the balance is unavailable.
  const customerPoints = balance ?? loyaltyPoints ?? 0;

  // Leaving the panel, or changing the guest, outdates both requests, so a late answer is not
  // stored.
  useEffect(() => flow.stop, [flow]);
  // Depends on the id and the points rather than on the guest object, so a new object with the
  // same values doesn't ask again.
  useEffect(
    () => void flow.askBalance({ id, loyaltyPoints }, operatingStoreId),
    [flow, id, loyaltyPoints, operatingStoreId],
  );
  // The first run has no rewards yet and only empties the options. It runs again when the rewards
  // arrive, and after that for each change of cart, points or business type. The cart is compared
  // by identity.
  useEffect(
    () => void flow.preview({ customerId: id, customerPoints, cart, rewards, businessType }),
    [flow, id, customerPoints, cart, rewards, businessType],
  );

  // Picks the four fields of a redemption, leaving out `eligible` and `reason`.
  const apply = ({ rewardId, rewardName, pointsRequired, discountAmount }: RewardChoice) =>
    onApplyLoyaltyReward({ rewardId, rewardName, pointsRequired, discountAmount });

  function body() {
    // An applied reward is shown even while a request is running, so it can be removed at any
    // time.
    if (applied) {
      // One that isn't listed could be removed, and not applied again.
      const now = options
        .slice(0, MOST_OPTIONS)
        .find(({ rewardId, eligible }) => eligible && rewardId === applied.rewardId);
      return (
        <Row>
          <View style={styles.grows}>
            <Text variant="strong" tone="success">
              {`${applied.rewardName} - ${plainMoney(applied.discountAmount)}`}
            </Text>
            {now && now.discountAmount > applied.discountAmount && (
              <FinePrint>{`Now worth ${plainMoney(now.discountAmount)}. Remove it and apply it again.`}</FinePrint>
            )}
          </View>
          <Button
            variant="secondary"
            label="Remove"
            aria-label="Remove reward"
            onPress={() => onApplyLoyaltyReward(null)}
          />
        </Row>
      );
    }
    if (state.isAskingBalance || state.isPreviewing) return <FinePrint>Checking rewards...</FinePrint>;
    if (options.length === 0) return <FinePrint>No eligible rewards for this cart.</FinePrint>;
    // Rewards that the guest can't have yet stay visible but disabled, with what is lacking as
    // their detail.
    return options.slice(0, MOST_OPTIONS).map((option) => (
      <Row key={`${option.rewardId} ${option.rewardName}`}>
        <OptionButton
          label={option.rewardName}
          detail={termsOf(option)}
          disabled={!option.eligible}
          onPress={() => apply(option)}
        />
      </Row>
    ));
  }

  return (
    <InsetBox role="group" aria-label="Rewards & points">
      <Row>
        <View style={styles.grows}>
          <Text variant="strong">Rewards & points</Text>
          <FinePrint>Customer balance</FinePrint>
        </View>
        <Badge
          icon="star"
          tone={balance === null ? 'muted' : 'primary'}
          label={balance === null ? 'Balance unavailable' : `${balance.toLocaleString()} pts`}
        />
      </Row>
      {body()}
    </InsetBox>
  );
}

const styles = StyleSheet.create({ grows: { flex: 1 } });
