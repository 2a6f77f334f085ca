// No caller in the app.
import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';
import { refused, type Verdict } from '../verdict';
import type { MarketingCampaign } from './campaign';
import { nativeMarketingOffersError } from './campaign-offers';
import { marketingChannel } from './channels';

export interface CampaignValidationContext {
  /** "save", "test" or "schedule"; anything else sends at once. */
  readonly action?: string;
  /** Only an outright false refuses. */
  readonly smsMmsAllowed?: boolean;
  /**
   * Only an outright true passes, so leaving this out refuses every action but "save".
   */
  readonly senderReady?: boolean;
  /** The confirmed size of the audience. */
  readonly recipientCount?: number | null;
  /** Epoch milliseconds. */
  readonly scheduledAt?: number | null;
  readonly testRecipient?: string | null;
}

/**
 * These checks hold for every action, "save" included, so a draft without a subject or body is
 * refused too. A channel that is neither SMS nor MMS is held to the email rules.
 */
function contentIssue(campaign: MarketingCampaign, { smsMmsAllowed }: CampaignValidationContext): string | null {
  if (marketingChannel(campaign) === 'EMAIL') {
    if (!trimmedText(campaign.subject)) return 'Email campaigns need a subject.';
    return trimmedText(campaign.htmlBody) ? null : 'Email campaigns need an HTML body.';
  }
  if (smsMmsAllowed === false) return 'SMS and MMS marketing is only available for businesses that have it enabled.';
  return trimmedText(campaign.textBody) ? null : 'Text campaigns need a message body.';
}

/**
 * For email only the presence of an @ is checked, so "ana" is refused. A mobile recipient may be
 * any text that is not blank, such as "555".
 */
function testRecipientIssue(recipient: string, isEmail: boolean): string | null {
  if (!recipient) return isEmail ? 'Enter a test email recipient.' : 'Enter a test mobile recipient.';
  return isEmail && !recipient.includes('@') ? 'Enter a valid test email recipient.' : null;
}

/**
 * The order lets each action leave once its own needs are met: "save" needs nothing more, "test"
 * needs a saved campaign, a ready sender and a recipient, and only scheduling and sending go on to
 * the audience.
 */
function sendingIssue(campaign: MarketingCampaign, context: CampaignValidationContext): string | null {
  const { action, senderReady, recipientCount, scheduledAt } = context;
  const isEmail = marketingChannel(campaign) === 'EMAIL';
  if (action === 'save') return null;
  if (!campaign.id) return 'Save the campaign draft before testing, scheduling, or sending.';
  if (senderReady !== true) {
    return isEmail
      ? 'Verify a marketing email sender before sending.'
      : 'Activate a Twilio SMS sender before sending texts.';
  }
  if (action === 'test') return testRecipientIssue(trimmedText(context.testRecipient), isEmail);
  // The negated comparison refuses null, 0 and NaN alike.
  if (!((recipientCount ?? 0) > 0)) return 'Preview the audience and confirm at least one recipient before sending.';
  // An absent time becomes 0 and so lies in the past. A time equal to the current one is not ahead
  // either.
  const isAhead = (scheduledAt ?? 0) > device.clock.now();
  return action === 'schedule' && !isAhead ? 'Choose a future schedule time.' : null;
}

export function validateMarketingCampaign(campaign: MarketingCampaign, context: CampaignValidationContext): Verdict {
  // The first check that returns a text decides, and the later ones do not run. A campaign with a
  // bad offer and a blank subject therefore reports the offer.
  const issue =
    nativeMarketingOffersError(campaign) ?? contentIssue(campaign, context) ?? sendingIssue(campaign, context);
  return issue === null ? { ok: true } : refused(issue);
}
