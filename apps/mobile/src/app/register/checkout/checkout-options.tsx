import { makeStyles, Row, sizes, space, Text, Touchable } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { FinePrint } from '../fine-print';
import { CustomerLoyaltyPanel } from '../loyalty/customer-loyalty-panel';
import type { CheckoutPanelProps } from './checkout.types';
import { DiscountButton, pinsDiscount } from './discount-button';
import { TipChoices } from './tip-choices';

const yesOrNo = (holds: boolean) => (holds ? 'yes' : 'no');

/** The part of the checkout that most sales do without. It stands below the last line and gives way to more lines. */
export function CheckoutOptions({ children, ...props }: CheckoutPanelProps & { readonly children?: ReactNode }) {
  const { onTaxExemptChange, onOpenDiscount } = props;
  const styles = useStyles();
  const isExempt = props.summary.taxExempt === true;
  const payment = props.paymentOptions.find(({ id }) => id === props.selectedPaymentOptionId);

  return (
    <View style={styles.panel}>
      <View>
        <Text variant="strong" role="heading" aria-level={2}>
          Checkout
        </Text>
        <FinePrint>Review totals and choose the payment path</FinePrint>
      </View>
      {props.room === 'least' && <TipChoices tipPercent={props.tipPercent} onTipChange={props.onTipChange} />}
      <Row align="stretch">
        {onOpenDiscount && !pinsDiscount(props) && <DiscountButton onPress={onOpenDiscount} style={styles.discount} />}
        <Touchable
          role="switch"
          aria-label="Tax exempt"
          aria-checked={isExempt}
          disabled={props.cart.length === 0 || !onTaxExemptChange}
          onPress={() => onTaxExemptChange?.(!isExempt)}
          style={[styles.exempt, isExempt && styles.exemptOn]}
        >
          <Text variant="strong" tone={isExempt ? 'primary' : 'default'} align="center">
            {`Tax exempt: ${isExempt ? 'On' : 'Off'}`}
          </Text>
        </Touchable>
      </Row>
      {children}
      <CustomerLoyaltyPanel {...props} />
      <View>
        <FinePrint>
          {'Payment: '}
          <Text bold tone="default">
            {payment?.label ?? 'Not selected'}
          </Text>
          {' — use Charge to pay or change method.'}
        </FinePrint>
        <FinePrint>
          {`Save ready: ${yesOrNo(props.saveTicketReady)} | Checkout ready: ${yesOrNo(props.checkoutReady)} | Existing backend routes will complete payment through the adapter layer.`}
        </FinePrint>
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  panel: {
    gap: space.sm,
    marginTop: 'auto',
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderTopWidth: 1,
    borderTopColor: theme.borderLight,
  },
  discount: { flexGrow: 1, flexShrink: 1 },
  exempt: {
    minWidth: 128,
    minHeight: sizes.touch,
    flexGrow: 1,
    justifyContent: 'center',
    paddingHorizontal: space.sm,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
  },
  exemptOn: { borderColor: theme.primary, backgroundColor: theme.accentLight },
}));
