// Mail readers drop style sheets at will, so the light look is inline; the sheet adds only the dark and the narrow one.
const MUTED = 'class="muted" style="color:#5b665e;font-size:14px"';
/**
 * It brings a style attribute of its own, so a tag that uses it can't have a second one. The class
 * lets the dark rules recolour the text.
 */
const LABEL = 'class="muted" style="margin:0;color:#5b665e;font-size:12px;font-weight:bold;letter-spacing:2px"';
/**
 * The class lets the narrow rule bring the 36 pixels down to 29.
 */
const TITLE = 'class="title" style="margin:12px 0;font-size:36px;line-height:1.15"';

/**
 * The content goes in as it is, with its placeholders still open for a later fill. The rules of
 * the sheet need !important because an inline style would win over them otherwise. Their selectors
 * card, muted, title and qr match classes in the content, so a class renamed there loses its dark
 * or narrow look without any error.
 */
function emailAround(content: string): string {
  return `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="UTF-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="color-scheme" content="light dark">
<meta name="supported-color-schemes" content="light dark">
<style>
@media (prefers-color-scheme: dark) {
  body { background: #111814 !important; color: #eef3ee !important; }
  .card { background: #1c2620 !important; }
  .muted { color: #aebbb1 !important; }
  .qr { border-color: #3b4a40 !important; }
}
@media (max-width: 480px) {
  .card { padding: 24px !important; }
  .title { font-size: 29px !important; }
}
</style>
</head>
<body style="margin:0;padding:24px 12px;background:#f4f2ec;color:#1d2a20;font-family:Arial,Helvetica,sans-serif;font-size:16px;line-height:1.5">
<div style="max-width:600px;margin:0 auto">
${content}
</div>
</body>
</html>`;
}

/**
 * The margin is a CSS value: "0" for a card that stands alone, "24px 0" for one in a list.
 * Placeholders carry no number here, so a card has to be filled from the values of a single offer.
 * The code is printed below the QR for a cashier whose camera fails, and may break anywhere so
 * that a long one can't widen the card.
 */
function offerCard(margin: string): string {
  return `<div class="card" style="margin:${margin};padding:40px;border-radius:20px;background:#ffffff">
<p ${LABEL}>YOUR PERSONAL OFFER</p>
<p>{{greeting}},</p>
<h1 ${TITLE}>{{offer_description}}</h1>
<p>{{offer_customer_wording}}</p>
<p ${MUTED}>Regular menu price: {{offer_regular_price}}</p>
<p style="font-size:18px">{{offer_present_instruction}}</p>
<p ${MUTED}>{{offer_terms}}</p>
<div class="qr" style="margin:24px 0;padding:20px;border:1px solid #d9ddd5;border-radius:16px;text-align:center">
<p style="margin-top:0"><strong>Let the cashier scan this QR</strong></p>
{{offer_qr_image}}
<p style="font-size:13px">Camera not working? Give the cashier this offer code.</p>
<p style="margin:0;font-family:monospace;font-size:20px;font-weight:bold;overflow-wrap:anywhere">{{offer_code}}</p>
</div>
<p>The cashier can scan your QR to connect your visit to your loyalty account and apply the offer. Points are earned when your sale is completed.</p>
<p ${MUTED}>{{offer_quantity_terms}} Paid extras and taxes apply. Redeem {{offer_channels}} at {{offer_stores}} during opening hours.</p>
{{offer_button}}
</div>`;
}

/** The card of one offer among several. */
export const LISTED_OFFER_CARD = offerCard('24px 0');

/**
 * The card is part of this template, so one fill with one offer's values completes it.
 */
export const personalOfferEmail = emailAround(offerCard('0'));

/**
 * The cards aren't part of this template. They come in through {{offers_redemption_panels}}, a
 * value that only the preview of several offers sets; the preview of a single offer would leave it
 * as written.
 */
export const personalOffersEmail = emailAround(`<p ${LABEL}>YOUR PERSONAL OFFERS</p>
<h1 ${TITLE}>A special for your next visit</h1>
<p>{{greeting}}, show either offer below or give the cashier its printed code. Brivel connects the visit to your guest account; loyalty points follow your completed sale.</p>
{{offers_redemption_panels}}`);
