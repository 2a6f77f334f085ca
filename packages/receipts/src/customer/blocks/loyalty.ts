import { trimmedText } from '@brivel/core/values';
import { buildQrCodeLine } from '../../bytes/qr-code';
import { applyLoyaltyPointsTemplate } from '../../layout/text-copy';
import { customerAccountSetupUrl } from '../account-link';
import { penFor, withMargins, type Pen } from '../pen';
import type { Receipt } from './receipt';

const qrLine = (address: string) => `${buildQrCodeLine(address)}\n`;

function accountInvitation({ wlines, separator }: Pen, address: string): string {
  return [
    separator,
    wlines('Rewards Account Started'),
    separator,
    wlines("Today's points are saved."),
    wlines('Scan to finish your account:'),
    wlines(address),
    qrLine(address),
    wlines('Verify your phone, then add your name, email, and password.'),
    wlines('Use the app next time.'),
  ].join('');
}

function onlineOrdering({ copy }: Receipt, { wlines, separator }: Pen, address: string): string {
  return [
    separator,
    wlines('Order Online'),
    separator,
    wlines(copy.loyaltyOrderOnlineAt),
    wlines(address),
    qrLine(address),
  ].join('');
}

function loyaltyProgram({ order, context, copy }: Receipt, { wlines, separator }: Pen, address: string): string {
  const promotes = context.loyaltyReceiptPromotionEnabled !== false;
  const message = promotes ? trimmedText(context.loyaltyReceiptShortMessage) : '';
  const incentive = trimmedText(context.loyaltyReceiptIncentive);
  const points = order.customer?.loyaltyPoints;

  let text = separator + wlines(copy.loyaltySectionTitle) + separator;
  if (points === undefined) {
    text += wlines(copy.loyaltyThanks) + wlines(message || copy.loyaltyJoinProgram);
    text += wlines(address) + wlines(copy.loyaltySaveNextVisit);
  } else {
    text += wlines(applyLoyaltyPointsTemplate(copy.loyaltyPointsEarned, points));
    text += wlines(message || copy.loyaltyOrderOnlineAt) + wlines(address);
  }
  if (promotes) text += qrLine(address);
  if (promotes && incentive) text += wlines(incentive);
  return text;
}

export function loyaltyBlock(receipt: Receipt): string {
  const { order, context } = receipt;
  const block = receipt.blocks.loyaltyBlock;
  const pen = penFor(receipt.width, block.align);
  const hasLoyalty = context.loyaltyProgramEnabled !== false;

  // A new member needs the invitation to reach their points, even where the store hides this block.
  const accountAddress = hasLoyalty ? customerAccountSetupUrl(order, context) : undefined;
  if (accountAddress) return withMargins(block, accountInvitation(pen, accountAddress));

  const panelAddress = context.dirazeruDivudUrl;
  if (!panelAddress || !block.show) return '';
  return withMargins(block, (hasLoyalty ? loyaltyProgram : onlineOrdering)(receipt, pen, panelAddress));
}
