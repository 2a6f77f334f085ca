// The class names are the web register's own.
const SHELL = 'html.brivel-native-shell';
/**
 * These are references that the page resolves, not sizes. The properties behind them are declared
 * on :root by safeAreaStyle, so new insets change three declarations and leave the rules alone.
 */
const TOP = 'var(--brivel-native-safe-top)';
const BOTTOM = 'var(--brivel-native-safe-bottom)';
const USABLE = 'var(--brivel-native-usable-height)';
/**
 * Growing from a basis of zero takes the height from the parent and not from the content. Together
 * with min-height: 0 this lets a long page scroll inside its box.
 */
const FILLS = 'flex: 1 1 0%';
const SCROLLS = 'overflow-x: hidden; overflow-y: auto; -webkit-overflow-scrolling: touch';
const WIDE_MENU_LAYOUT = '.app-layout:not(.app-layout--compact-menu)';

/** A rule that holds only inside the shell. */
function rule(selectors: string, declarations: string): string {
  // Each selector needs the prefix, or it would hold outside the shell too: "body, #root" becomes
  // "html.brivel-native-shell body, html.brivel-native-shell #root". The split knows no brackets,
  // so a comma inside :is() or :not() would break a selector in two.
  const inShell = selectors.split(',').map((selector) => `${SHELL} ${selector.trim()}`);
  return `${inShell.join(', ')} { ${declarations}; }`;
}

const whenNarrow = (rules: string) => `@media (max-width: 900px) { ${rules} }`;

/**
 * With a bottom inset of 24 px, the content of the wide menu layout gets 56 + 24 = 80 px of
 * padding on a narrow screen.
 */
export const WEB_SHELL_LEGACY_NAVIGATION_SAFE_AREA_CSS = [
  rule('.app-layout.app-layout--compact-menu', 'padding-top: 0'),
  rule(`${WIDE_MENU_LAYOUT} .app-sidebar`, `top: ${TOP}; height: ${USABLE}; max-height: ${USABLE}`),
  whenNarrow(rule(`${WIDE_MENU_LAYOUT} .app-content`, `padding-bottom: calc(56px + ${BOTTOM})`)),
].join('\n');

export const WEB_SHELL_STICKY_HEADER_SAFE_AREA_CSS = [
  rule(
    `.get-started-header, .outlet-catalog-sticky, .wizard-header, .split-amount-header, .guest-module-header,
     .customer-display-header, .reports-toolbar, .settings-sticky-header`,
    `top: ${TOP}`,
  ),
  rule('.pos-topbar', 'top: 0'),
].join('\n');

/**
 * Containing the overscroll keeps a swipe at the end of the tables from scrolling the box around
 * them.
 */
export const WEB_SHELL_TABLE_SCROLL_CSS = rule(
  '.pos-restaurant-table-region',
  `min-height: 0; ${SCROLLS}; touch-action: pan-y; overscroll-behavior-y: contain`,
);

/**
 * Between rules of equal weight the later one wins, so moving an entry can change the result. The
 * first entry puts the root element in front by hand, because rule() reaches only what is inside
 * it. The :has() selectors stand in a rule of their own: an engine that does not know them drops
 * that whole rule and nothing else.
 */
const RULES = [
  `${SHELL}, ${rule('body, #root', 'height: 100%; min-height: 100%; box-sizing: border-box')}`,
  rule('*, *::before, *::after', 'box-sizing: border-box'),
  rule('body', `padding-top: ${TOP}; padding-bottom: ${BOTTOM}`),
  rule('.pos-shell, .reauth-pin-shell, .auth-shell', `min-height: ${USABLE}`),
  rule(
    '.app-layout',
    `height: ${USABLE} !important; max-height: ${USABLE} !important; min-height: 0 !important; overflow: hidden`,
  ),
  rule('.pos-shell', `max-height: ${USABLE} !important`),
  rule('.app-content, .app-outlet-mount', 'min-height: 0; max-height: 100%'),
  rule('.app-content', `${FILLS}; overflow: hidden`),
  rule('.app-outlet-mount', `${FILLS}; ${SCROLLS}; overscroll-behavior: contain`),
  rule(
    `.app-outlet-mount:has(> .pos-shell), .app-outlet-mount:has(> .outlet-legacy-shell--editor-focus),
     .app-outlet-mount:has(> .guest-form-page)`,
    'overflow: hidden',
  ),
  rule(
    '.app-outlet-mount > .guest-form-page',
    `${FILLS}; min-height: 0; max-height: 100%; ${SCROLLS}; touch-action: pan-y`,
  ),
  WEB_SHELL_LEGACY_NAVIGATION_SAFE_AREA_CSS,
  WEB_SHELL_STICKY_HEADER_SAFE_AREA_CSS,
  WEB_SHELL_TABLE_SCROLL_CSS,
  rule('.auth-theme-toggle', `top: calc(18px + ${TOP})`),
  rule('.app-bottombar, .receipt-settings-actions, .printer-settings-actions', `bottom: ${BOTTOM}`),
  rule('.app-bottombar', 'padding-bottom: 6px'),
  rule('.outlet-fab, .assistant-fab, .marketing-fab', `bottom: calc(24px + ${BOTTOM})`),
  rule(
    `.pos-cart.pos-cart--sheet, .pos-nav-drawer, .pos-pdetail-layout, .charge-action-sheet, .pos-modal,
     .pos-custom-modal, .brivel-confirm-modal, .legacy-modifier-modal--fullpage, .product-config-modal,
     .order-type-checkout-fields-modal, .transactions-modal, .guest-actions-modal, .settings-modal,
     .printer-settings-modal`,
    `max-height: ${USABLE}`,
  ),
  rule('.pos-cart.pos-cart--sheet, .pos-nav-drawer', `top: ${TOP}; bottom: ${BOTTOM}`),
  rule(
    '.pos-modal-backdrop, .pos-pdetail-backdrop',
    `padding-top: max(1rem, ${TOP}); padding-bottom: max(1rem, ${BOTTOM})`,
  ),
  whenNarrow(rule('.app-content, .pos-body', 'width: 100%')),
].join('\n');

/** Fits the page between the system's bars. The two values are pixels. */
export function safeAreaStyle(safeTop: number, safeBottom: number): string {
  // A viewport of 800 px with insets of 24 and 48 leaves a usable height of 728 px. Engines that
  // know dvh take the second viewport height, which follows the browser's bars; the others keep
  // 100vh.
  return `:root {
  --brivel-native-viewport-height: 100vh;
  --brivel-native-safe-top: ${safeTop}px;
  --brivel-native-safe-bottom: ${safeBottom}px;
  --brivel-native-usable-height: calc(var(--brivel-native-viewport-height) - ${TOP} - ${BOTTOM});
}
@supports (height: 100dvh) { :root { --brivel-native-viewport-height: 100dvh; } }
${RULES}`;
}
