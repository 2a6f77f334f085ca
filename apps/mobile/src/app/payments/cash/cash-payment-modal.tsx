import {
  canConfirmTender,
  type CashTender,
  cashTenderMode,
  cashTenderOf,
  dollarText,
  exactCents,
  QUICK_CASH_DOLLARS,
  startingCents,
  withDigit,
  withoutLastDigit,
} from '@brivel/payments';
import { Keypad, OptionButton, Row, Sheet, Stack, Text, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { AmountBox } from '../amount-box';
import { SheetButtons } from '../sheet-buttons';
import { FigureLine, TypedFigureLine } from './figure-line';

export interface CashPaymentModalProps {
  readonly visible: boolean;
  /** In dollars. */
  readonly totalDue: number;
  /** The tender is the external debit reader. */
  readonly debitReader?: boolean;
  /** Opened before its total stands, which may still change. Until then nothing can be confirmed. */
  readonly awaitsTotal?: boolean;
  readonly onClose: () => void;
  readonly onConfirm: (tender: CashTender) => void;
}

const WORDS = {
  cash: {
    title: 'Cash payment',
    entered: 'Cash tendered',
    note: 'Enter the amount of cash given by the customer, then submit the payment to confirm the sale.',
    confirm: 'Submit cash payment',
  },
  debit_reader: {
    title: 'Debit Reader',
    entered: 'Reader charged',
    note: 'Enter the amount charged by the external reader. Return the change due in cash, then confirm the sale.',
    confirm: 'Confirm Debit Reader payment',
  },
  free_order: {
    title: 'Complete free order',
    entered: 'Cash tendered',
    note: 'No money is collected. Complete the order to redeem its applied offers.',
    confirm: 'Complete free order',
  },
};

/** Takes the amount that was handed over and shows the change. Its caller records the payment. */
export function CashPaymentModal({ visible, ...props }: CashPaymentModalProps) {
  // The awaited total may come in the same step in which the wait ends, and leaves what has been entered.
  const [followsTotal] = useState(props.awaitsTotal === true);
  const start = `${followsTotal || props.totalDue}:${props.debitReader === true}`;
  return visible ? <TenderSheet key={start} {...props} /> : null;
}

function TenderSheet(props: Omit<CashPaymentModalProps, 'visible'>) {
  const { totalDue, debitReader = false, awaitsTotal, onClose, onConfirm } = props;
  const mode = cashTenderMode(totalDue, debitReader);
  const ofTotal = { start: startingCents(totalDue, mode), exact: exactCents(totalDue) };
  const [entered, setEntered] = useState<number | keyof typeof ofTotal>('start');
  const centsOf = (amount: typeof entered) => (typeof amount === 'number' ? amount : ofTotal[amount]);
  const cents = centsOf(entered);
  const { isSplit, isShort, height } = useLayout();
  const words = WORDS[mode];
  const tender = cashTenderOf(cents, totalDue);
  const canConfirm = canConfirmTender(cents, totalDue, mode);
  const missing = canConfirm ? 0 : totalDue - cents / 100;

  // The first digit takes the place of the total, which stands there selected, as it does on a keyboard. So does the
  // first bill: nobody hands over the total and a twenty. What a debit reader charged is built up from its start.
  function change(next: (held: number, isFirst: boolean) => number) {
    setEntered((held) => next(centsOf(held), held === 'start'));
  }

  function press(key: string) {
    change((held, isFirst) => (key === 'C' ? 0 : withDigit(isFirst ? 0 : held, Number(key))));
  }

  function addBill(dollars: number) {
    change((held, isFirst) => (isFirst && mode !== 'debit_reader' ? 0 : held) + dollars * 100);
  }

  function confirm() {
    if (!canConfirm || awaitsTotal) return;
    onConfirm(tender);
    onClose();
  }

  const quickButtons = [
    <OptionButton key="exact" label="Exact" onPress={() => setEntered('exact')} style={AS_ITS_WORD} />,
    ...QUICK_CASH_DOLLARS.map((dollars) => (
      <OptionButton key={dollars} label={`+$${dollars}`} onPress={() => addBill(dollars)} style={AS_ITS_WORD} />
    )),
  ];
  // On a phone's side only the keys themselves fit beside the figures.
  const areBillsApart = isSplit && isShort;
  const bills = <Row gap="xs">{quickButtons}</Row>;
  // On a small phone the zero must not lie below the edge; the note may.
  const isLow = !isSplit && height < LOW_PHONE;
  const note = (
    <Text variant="caption" tone="muted">
      {words.note}
    </Text>
  );
  const figures = (
    <Stack gap="md" grow={isSplit}>
      <AmountBox>
        <FigureLine label="Total due" value={dollarText(totalDue)} />
        <TypedFigureLine
          label={words.entered}
          cents={cents}
          isUntouched={entered === 'start'}
          onChange={setEntered}
          onSubmit={confirm}
        />
        <FigureLine
          label="Change due"
          value={dollarText(tender.changeDue)}
          stands={tender.changeDue > 0}
          missing={missing > 0 ? `${dollarText(missing)} missing` : null}
        />
      </AmountBox>
      {areBillsApart && bills}
      {!isLow && note}
    </Stack>
  );
  const keys = (
    <Stack gap="md" grow={isSplit}>
      {!areBillsApart && bills}
      <Keypad
        extraKey="C"
        compact={areBillsApart || isLow}
        onKey={press}
        onBackspace={() => change(withoutLastDigit)}
      />
      {isLow && note}
    </Stack>
  );

  return (
    <Sheet
      visible
      title={words.title}
      width={isSplit ? 'page' : 'form'}
      onClose={onClose}
      closeLabel={null}
      footer={
        <SheetButtons
          other={{ label: 'Cancel', onPress: onClose }}
          main={{ label: words.confirm, disabled: !canConfirm, busy: awaitsTotal, hearsTaps: true, onPress: confirm }}
        />
      }
    >
      <Stack gap={isSplit ? 'xl' : 'md'} style={isSplit && SIDE_BY_SIDE}>
        {figures}
        {keys}
      </Stack>
    </Sheet>
  );
}

const LOW_PHONE = 740;
/** "+$100" needs more room than "+$5", and a narrow phone has none to spare. */
const AS_ITS_WORD = { flexBasis: 'auto' } as const;
const SIDE_BY_SIDE = { flexDirection: 'row' } as const;
