/*
 * Draws the bottom bar from `tabs` and turns a press into navigation. The highlight is derived
 * from the navigator's own state, so it also follows navigation that didn't start here; on a route
 * without a button, no tab is highlighted. A press goes through `open`, which first announces it
 * as `tabPress` and navigates only if no listener prevented that.
 */
import {
  ClearOfToasts,
  Icon,
  makeStyles,
  sizes,
  space,
  Text,
  textGrowth,
  Touchable,
  useInsets,
  useLayout,
  type IconName,
} from '@brivel/ui';
import type { BottomTabBarProps } from '@react-navigation/bottom-tabs';
import type { MainRoutes } from '../common';

export interface Tab {
  readonly name: keyof MainRoutes;
  readonly label: string;
  readonly icon: IconName;
}

/** Shows `tabs` alone; the navigator's other routes have no button. */
export function TabBar({ tabs, state, navigation }: BottomTabBarProps & { readonly tabs: readonly Tab[] }) {
  const styles = useStyles();
  const insets = useInsets();
  const { isShort } = useLayout();
  const focusedName = state.routes[state.index]?.name;

  function open(name: string): void {
    // The key addresses the event to that tab's route; without a target it would go to the
    // listeners of every route.
    const target = state.routes.find((route) => route.name === name)?.key;
    // A stack answers the press on its own tab by returning to its first page.
    const { defaultPrevented } = navigation.emit({ type: 'tabPress', target, canPreventDefault: true });
    // With Guests in front, a press on Guests sends the event and stops here.
    if (name !== focusedName && !defaultPrevented) navigation.navigate(name);
  }

  // The padding is on the bar itself, so its background reaches the screen's edge while the
  // buttons stay clear of it.
  const safeArea = { paddingBottom: insets.bottom, paddingLeft: insets.left, paddingRight: insets.right };
  return (
    <ClearOfToasts role="tablist" style={[styles.bar, safeArea]}>
      {tabs.map(({ name, label, icon }) => {
        const focused = name === focusedName;
        return (
          <Touchable
            key={name}
            role="tab"
            aria-selected={focused}
            onPress={() => open(name)}
            style={[styles.tab, isShort && styles.lowTab]}
          >
            <Icon name={icon} tone={focused ? 'primary' : 'muted'} size={24} />
            <Text
              variant="label"
              tone={focused ? 'default' : 'muted'}
              numberOfLines={1}
              maxFontSizeMultiplier={textGrowth.inControl}
              style={styles.label}
            >
              {label}
            </Text>
          </Touchable>
        );
      })}
    </ClearOfToasts>
  );
}

/**
 * `lowTab` follows `tab` in the style list and so overrides its height and margin on a short
 * screen, where the icon moves beside the label.
 */
const useStyles = makeStyles((theme) => ({
  bar: {
    flexDirection: 'row',
    justifyContent: 'center',
    borderTopWidth: 1,
    borderTopColor: theme.border,
    backgroundColor: theme.surface,
  },
  tab: {
    flex: 1,
    maxWidth: 160,
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    marginVertical: space.xs,
    borderRadius: theme.radiusLg,
    outlineOffset: -2,
  },
  lowTab: { flexDirection: 'row', gap: space.sm, minHeight: sizes.touch, marginVertical: 0 },
  label: { fontSize: 12, lineHeight: 16 },
}));
