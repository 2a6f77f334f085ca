/** Every screen draws its own title. */
export const WITHOUT_HEADER = { headerShown: false } as const;

/** The edges that a screen inside a tab keeps clear of; the tab bar takes the bottom one. */
export const ABOVE_TAB_BAR = ['top', 'left', 'right'] as const;
