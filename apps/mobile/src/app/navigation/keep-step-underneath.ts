import type { NavigationAction, ParamListBase, Router, StackNavigationState } from '@react-navigation/native';

/**
 * The root's step may change while help is open over it, as it does on a reconnect. The stack would drop the old step
 * and leave help with nothing to go back to, so the new step takes the old one's place.
 */
export function keepStepUnderneath<Routes extends ParamListBase, Action extends NavigationAction>(
  stack: Router<StackNavigationState<Routes>, Action>,
): Partial<Router<StackNavigationState<Routes>, Action>> {
  return {
    getStateForRouteNamesChange(state, options) {
      const changed = stack.getStateForRouteNamesChange(state, options);
      if (changed.routes[0]?.name === options.routeNames[0]) return changed;
      const routes = [...stack.getInitialState(options).routes, ...changed.routes];
      return { ...changed, routes, index: routes.length - 1 };
    },
  };
}
