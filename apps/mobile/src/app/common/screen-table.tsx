import { Coverable } from '@brivel/ui';
import { useIsFocused, type ParamListBase, type RouteProp } from '@react-navigation/native';
import type { ComponentType, ElementType, ReactElement, ReactNode } from 'react';

/** What a navigator hands to the screen of a route. */
export interface ScreenProps<Routes extends ParamListBase, Name extends keyof Routes> {
  readonly route: RouteProp<Routes, Name>;
}

/** A screen for every route of a navigator, each fit for that route's parameters. */
export type ScreenTable<Routes extends ParamListBase> = {
  readonly [Name in keyof Routes]: ComponentType<ScreenProps<Routes, Name>>;
};

/** A screen behind another is out of the keyboard's reach, and its sheets don't lie over the one in front. */
function OnlyInFront({ children }: { readonly children: ReactNode }) {
  return <Coverable covered={!useIsFocused()}>{children}</Coverable>;
}

/** The `layout` of every screen. */
export const onlyInFront = ({ children }: { readonly children: ReactNode }) => <OnlyInFront>{children}</OnlyInFront>;

/** The children of a navigator, in the table's order. Without an initial route it opens on the first. */
export function screensOf<Routes extends ParamListBase>(
  { Screen }: { readonly Screen: ElementType },
  table: ScreenTable<Routes>,
): ReactElement[] {
  return Object.entries(table).map(([name, component]) => (
    <Screen key={name} name={name} component={component} layout={onlyInFront} />
  ));
}
