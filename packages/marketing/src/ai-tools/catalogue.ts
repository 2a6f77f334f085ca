/**
 * Describes the AI tools as data: the texts shown for a tool, the window it looks back over, and
 * where its results stand in the reply. The request code reads `windowDays` and `inputLabel`, and
 * the result code follows `responseKey` to the payload, then each section's `sourceKey` to a list,
 * then the section's key lists to the fields of an entry. A new tool therefore needs an entry here
 * rather than rendering code of its own, as long as its payload is made of such lists. The field
 * names must match the reply exactly, since a name that isn't found is passed over without an
 * error.
 */
export interface AiToolSection {
  /**
   * Heads the section and also names an entry that has no filled label, together with its place in
   * the list: the second such entry under "Risks" becomes "Risks 2".
   */
  readonly title: string;
  /** The list in the payload. */
  readonly sourceKey: string;
  /** An item's fields: the first filled one is its title or tag, and all the filled ones make its detail. */
  readonly labelKeys: readonly string[];
  /**
   * Tried in order, and the first filled one wins: with `priority` before `severity`, an entry
   * that has both shows its priority. Without these keys, or with none of them filled, the item
   * has no tag.
   */
  readonly tagKeys?: readonly string[];
  /**
   * The order here is the order in the text, with " | " between the values: a reason "Slow" and an
   * action "Discount" give "Slow | Discount". Blank fields leave no gap, but 0 and false count as
   * filled. A list or an object is printed as indented JSON.
   */
  readonly detailKeys: readonly string[];
}

/**
 * One entry of the catalogue. The window's length is stated three times, in `eyebrow`,
 * `inputLabel` and `windowDays`, and nothing derives one from another, so a change to the number
 * needs a change to both texts. Only `windowDays` moves the request's start.
 */
export interface AiTool {
  /** Picks the service's operation. */
  readonly key: string;
  /**
   * Also the headline of a rendered result whose payload brings none of its own.
   */
  readonly title: string;
  readonly detail: string;
  readonly eyebrow: string;
  /** The window in words. */
  readonly inputLabel: string;
  readonly loadingLabel: string;
  readonly runLabel: string;
  readonly refreshLabel: string;
  readonly emptyTitle: string;
  readonly emptyDetail: string;
  /**
   * Counted back by calendar days from the device's midnight, with today so far on top: 14 days on
   * 20 March begin on 6 March at 00:00. Left out, it counts as 1, and 1 begins at today's midnight
   * rather than yesterday's.
   */
  readonly windowDays?: number;
  /** The reply's field that holds the payload. */
  readonly responseKey: string;
  /**
   * Shown in this order. A section whose list is missing or empty is dropped from the rendered
   * result, so an entry may name lists that a reply doesn't always fill.
   */
  readonly sections: readonly AiToolSection[];
}

/**
 * Builds a tool's sections from short rows, giving them all the same label and tag keys. The label
 * keys are therefore a union over the tool's lists: with `name`, `idea` and `window`, an entry
 * that has only a `window` is still titled by it. Put the more telling field first, since it wins
 * when several are filled.
 */
function sections(
  shared: Pick<AiToolSection, 'labelKeys' | 'tagKeys'>,
  rows: [title: string, sourceKey: string, detailKeys: string[]][],
): AiToolSection[] {
  // A row's title and source key are both plain strings, so swapping them still compiles, and the
  // section would then look for its list under the heading. The two key arrays are shared between
  // the sections rather than copied, so they must not be changed in place.
  return rows.map(([title, sourceKey, detailKeys]) => ({ title, sourceKey, detailKeys, ...shared }));
}

/**
 * A tool is told apart by `key`, not by `responseKey`: the menu coach and the cashier coach both
 * answer under `coach`. The tests take the first two entries by position and expect a one-day
 * brief and then a 30-day coach, so new tools belong after those. A field may serve as label and
 * detail at once: a bundle idea without a name is titled by its `items`, which then appear again
 * in its detail.
 */
export const AI_TOOLS: readonly AiTool[] = [
  {
    key: 'dailyBrief',
    title: 'Daily Store Brief',
    detail: "Today's sales, menu, order, cash, tax, and loyalty signals turned into plain next steps.",
    eyebrow: 'Today',
    inputLabel: 'Today, local midnight to now',
    loadingLabel: 'Generating...',
    runLabel: 'Generate brief',
    refreshLabel: 'Refresh brief',
    emptyTitle: 'Ready when you are.',
    emptyDetail: 'Generate a JSON-mode Daily Store Brief from summarized Brivel reporting data.',
    windowDays: 1,
    responseKey: 'brief',
    sections: sections({ labelKeys: ['title', 'metric'], tagKeys: ['priority', 'severity', 'impact'] }, [
      ['Wins', 'wins', ['detail', 'reason']],
      ['Risks', 'risks', ['detail', 'reason']],
      ['Actions', 'actions', ['detail', 'reason']],
      ['Watchlist', 'watchlist', ['detail', 'reason']],
    ]),
  },
  {
    key: 'menuProfitCoach',
    title: 'Menu Profit Coach',
    detail:
      'Find pricing tests, promo moves, underperformers, and inventory attention points from menu and sales signals.',
    eyebrow: 'Last 30 days',
    inputLabel: 'Last 30 days, starting local midnight',
    loadingLabel: 'Analyzing...',
    runLabel: 'Analyze menu',
    refreshLabel: 'Refresh coach',
    emptyTitle: 'Ready to coach the menu.',
    emptyDetail:
      'Uses summarized sales, category, product price, and quantity signals. True COGS is not available yet.',
    windowDays: 30,
    responseKey: 'coach',
    sections: sections({ labelKeys: ['item', 'name'], tagKeys: ['estimatedImpact', 'priority'] }, [
      ['Profit levers', 'profitLevers', ['reason', 'action']],
      ['Price tests', 'priceTests', ['currentPrice', 'test', 'guardrail']],
      ['Underperformers', 'underperformers', ['reason', 'action']],
      ['Promo moves', 'promoMoves', ['items', 'why']],
      ['Inventory notes', 'inventoryNotes', ['note']],
    ]),
  },
  {
    key: 'restockRadar',
    title: 'Restock Radar',
    detail:
      'Spot likely stockout risks, reorder candidates, and overstock watch items from sales velocity and quantity signals.',
    eyebrow: 'Last 14 days',
    inputLabel: 'Last 14 days, starting local midnight',
    loadingLabel: 'Scanning...',
    runLabel: 'Scan inventory',
    refreshLabel: 'Refresh radar',
    emptyTitle: 'Inventory scan ready.',
    emptyDetail:
      'Uses summarized sales velocity and product quantity. Par levels and vendor lead times are not available yet.',
    windowDays: 14,
    responseKey: 'radar',
    sections: sections({ labelKeys: ['item', 'category'], tagKeys: ['priority'] }, [
      ['Urgent restocks', 'urgentRestocks', ['quantityOnHand', 'salesSignal', 'action']],
      ['Reorder soon', 'reorderSoon', ['quantityOnHand', 'reason', 'suggestedReview']],
      ['Stockout risks', 'stockoutRisks', ['risk', 'why']],
      ['Overstock watch', 'overstockWatch', ['quantityOnHand', 'salesSignal', 'action']],
      ['Category notes', 'categoryNotes', ['note']],
    ]),
  },
  {
    key: 'promoBuilder',
    title: 'Promo Builder',
    detail: 'Generate review-ready campaign ideas from top sellers, category mix, menu signals, and promo context.',
    eyebrow: 'Last 30 days',
    inputLabel: 'Last 30 days, starting local midnight',
    loadingLabel: 'Building...',
    runLabel: 'Build promos',
    refreshLabel: 'Refresh promos',
    emptyTitle: 'Campaign ideas ready.',
    emptyDetail: 'Generates advisory promo concepts only; it will not create or activate promo codes automatically.',
    windowDays: 30,
    responseKey: 'builder',
    sections: sections({ labelKeys: ['name', 'idea', 'window'], tagKeys: ['priority'] }, [
      ['Campaigns', 'campaigns', ['offer', 'target', 'featuredItems', 'whyItWorks', 'guardrail']],
      ['Quick wins', 'quickWins', ['copy', 'setupNotes']],
      ['Suggested timing', 'suggestedTiming', ['reason']],
      ['Avoid', 'avoid', ['reason']],
    ]),
  },
  {
    key: 'customerWinback',
    title: 'Customer Winback',
    detail: 'Find retention segments, high-value lapsed customers, and review-ready message ideas from order history.',
    eyebrow: 'Last 180 days',
    inputLabel: 'Last 180 days, starting local midnight',
    loadingLabel: 'Segmenting...',
    runLabel: 'Build winback',
    refreshLabel: 'Refresh winback',
    emptyTitle: 'Retention plan ready.',
    emptyDetail: 'Uses masked contact signals and order history. It will not send customer messages automatically.',
    windowDays: 180,
    responseKey: 'winback',
    sections: sections({ labelKeys: ['name', 'customer', 'idea'], tagKeys: ['priority'] }, [
      ['Segments', 'segments', ['criteria', 'customerCount', 'why', 'suggestedOffer']],
      ['High-value lapsed', 'highValueLapsed', ['lastOrder', 'spendSignal', 'winbackIdea']],
      ['Message templates', 'messageTemplates', ['sms', 'emailSubject', 'emailBody', 'guardrail']],
      ['Avoid', 'avoid', ['reason']],
    ]),
  },
  {
    key: 'bundleFinder',
    title: 'Bundle Finder',
    detail: 'Find product pairings, bundle ideas, and cashier cross-sell prompts from co-purchase patterns.',
    eyebrow: 'Last 60 days',
    inputLabel: 'Last 60 days, starting local midnight',
    loadingLabel: 'Finding...',
    runLabel: 'Find bundles',
    refreshLabel: 'Refresh bundles',
    emptyTitle: 'Bundle scan ready.',
    emptyDetail:
      'Uses products bought together in paid orders. Recommendations are review-only and do not create bundles automatically.',
    windowDays: 60,
    responseKey: 'finder',
    sections: sections({ labelKeys: ['name', 'items', 'triggerItem', 'bundle'], tagKeys: ['priority'] }, [
      ['Bundle ideas', 'bundleIdeas', ['items', 'whyItWorks', 'suggestedOffer', 'guardrail']],
      ['Pairing proof', 'pairingProof', ['evidence', 'action']],
      ['Cross-sell prompts', 'crossSellPrompts', ['suggestedAddOn', 'cashierPrompt']],
      ['Avoid', 'avoid', ['reason']],
    ]),
  },
  {
    key: 'pricingAdvisor',
    title: 'Pricing Advisor',
    detail: 'Spot cautious menu price tests, discount candidates, and measurement guardrails from sales velocity.',
    eyebrow: 'Last 60 days',
    inputLabel: 'Last 60 days, starting local midnight',
    loadingLabel: 'Reviewing...',
    runLabel: 'Review pricing',
    refreshLabel: 'Refresh pricing',
    emptyTitle: 'Pricing scan ready.',
    emptyDetail: 'Recommendations are review-only and do not change product prices automatically.',
    windowDays: 60,
    responseKey: 'advisor',
    sections: sections({ labelKeys: ['item', 'bundle', 'metric'], tagKeys: ['priority'] }, [
      ['Raise candidates', 'raiseCandidates', ['currentPrice', 'suggestedTest', 'why', 'guardrail']],
      ['Hold candidates', 'holdCandidates', ['currentPrice', 'reason']],
      ['Discount candidates', 'discountCandidates', ['currentPrice', 'suggestedOffer', 'why', 'guardrail']],
      ['Bundle price tests', 'bundlePriceTests', ['suggestedPriceTest', 'why', 'guardrail']],
      ['Watch metrics', 'watchMetrics', ['why']],
    ]),
  },
  {
    key: 'cashierCoach',
    title: 'Cashier Coach',
    detail: 'Create team huddles, upsell scripts, and constructive coaching prompts from cashier sales patterns.',
    eyebrow: 'Last 30 days',
    inputLabel: 'Last 30 days, starting local midnight',
    loadingLabel: 'Coaching...',
    runLabel: 'Coach team',
    refreshLabel: 'Refresh coach',
    emptyTitle: 'Coach builder ready.',
    emptyDetail: 'Uses aggregate paid-order data and creates constructive coaching notes only.',
    windowDays: 30,
    responseKey: 'coach',
    sections: sections({ labelKeys: ['topic', 'cashier', 'trigger', 'promo', 'action'], tagKeys: ['priority'] }, [
      ['Team huddle', 'teamHuddle', ['talkTrack', 'whyItMatters']],
      ['Cashier opportunities', 'cashierOpportunities', ['signal', 'coachingTip']],
      ['Upsell scripts', 'upsellScripts', ['script', 'bestFor']],
      ['Promo reminders', 'promoReminders', ['cashierNote', 'guardrail']],
      ['Manager follow-ups', 'managerFollowUps', ['owner', 'timing']],
    ]),
  },
  {
    key: 'prepForecast',
    title: 'Prep Forecast',
    detail: 'Plan next-shift prep priorities from product demand by weekday, hour, category, and stock signals.',
    eyebrow: 'Last 30 days',
    inputLabel: 'Last 30 days, starting local midnight',
    loadingLabel: 'Forecasting...',
    runLabel: 'Forecast prep',
    refreshLabel: 'Refresh prep',
    emptyTitle: 'Prep forecast ready.',
    emptyDetail: 'Uses summarized demand signals only and does not create kitchen tasks automatically.',
    windowDays: 30,
    responseKey: 'forecast',
    sections: sections({ labelKeys: ['item', 'window', 'task'], tagKeys: ['priority'] }, [
      ['Next shift focus', 'nextShiftFocus', ['why', 'prepGuidance']],
      ['Rush windows', 'rushWindows', ['expectedDemand', 'staffingNote']],
      ['Low prep risk', 'lowPrepRisk', ['reason', 'watchFor']],
      ['Inventory warnings', 'inventoryWarnings', ['quantityOnHand', 'prepRisk', 'action']],
      ['Manager checklist', 'managerChecklist', ['timing']],
    ]),
  },
  {
    key: 'complianceScout',
    title: 'Compliance Scout',
    detail: 'Review cannabis, BioTrack, tax, discount, and product metadata signals without raw payload bodies.',
    eyebrow: 'Last 30 days',
    inputLabel: 'Last 30 days, starting local midnight',
    loadingLabel: 'Scanning...',
    runLabel: 'Scan compliance',
    refreshLabel: 'Refresh scout',
    emptyTitle: 'Compliance scan ready.',
    emptyDetail: 'This is an operational review aid only and not legal advice.',
    windowDays: 30,
    responseKey: 'scout',
    sections: sections({ labelKeys: ['area', 'item', 'queue', 'task'], tagKeys: ['priority'] }, [
      ['Urgent reviews', 'urgentReviews', ['signal', 'recommendedCheck']],
      ['Product metadata checks', 'productMetadataChecks', ['issue', 'action']],
      ['BioTrack queue checks', 'biotrackQueueChecks', ['signal', 'action']],
      ['Tax and discount checks', 'taxAndDiscountChecks', ['signal', 'action']],
      ['Manager checklist', 'managerChecklist', ['timing']],
    ]),
  },
];
