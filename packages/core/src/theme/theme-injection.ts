import { BRIVEL_THEME_SELECTIONS } from './selections';
import { isNativeTheme } from './theme-store';

/** The script that opens the hosted page in the native appearance, unless the page holds a choice of its own. */
export function buildNativeThemeInjection(preference: unknown): string {
  if (!isNativeTheme(preference)) return '';
  const pageTheme = preference === 'dark' ? 'new' : preference;
  return `(function () {
  try {
    var theme = ${JSON.stringify(pageTheme)};
    var selections = ${JSON.stringify(BRIVEL_THEME_SELECTIONS)};
    var appearance = localStorage.getItem("brivel_appearance");
    var stored = localStorage.getItem("brivel_theme");
    if (appearance === "light" || appearance === "new" || appearance === "system") return;
    if (stored === "system" || selections.indexOf(stored) !== -1) return;
    localStorage.setItem("brivel_theme", theme);
    if (document.documentElement) document.documentElement.setAttribute("data-theme", theme);
  } catch (error) {}
})();
true;`;
}
