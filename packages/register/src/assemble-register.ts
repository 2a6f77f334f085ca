import type { AdminPinGate } from '@brivel/catalog';
import { createStore, type ReadableStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { createActionContext } from './actions/action-context';
import type { SaleTerms } from './actions/action-context.types';
import { createRestaurantPosActions } from './actions/handler-factories';
import type { RegisterCore } from './register-core';
import type { SalePinPrompt } from './sale-security/pin-prompt';
import type { Reactor } from './state/reactor';
import { type RestaurantPosOptions, workspaceOf } from './state/register-state';
import type { RestaurantPosViewModel } from './view-model/view-model.types';

export interface RegisterPresentation<View> {
  readonly terms: SaleTerms;
  /** Asked each time the register has come to rest. It answers the same record while nothing in it has changed. */
  readonly readViewModel: () => View;
}

/** The register as its screen has it: a store of the view model, the handlers, and the two PIN prompts. */
export interface RestaurantPos<View = RestaurantPosViewModel> extends ReadableStore<View> {
  readonly actions: ReturnType<typeof createRestaurantPosActions>;
  readonly adminPinGate: AdminPinGate;
  readonly salePinPrompt: SalePinPrompt;
  readonly setOptions: (options: RestaurantPosOptions) => void;
  /** For a new screen over a register that was open already. */
  readonly resume: () => void;
  /** Once only. The answer closes the register for good. */
  readonly start: () => Stop;
}

/** A tap is then one change for the screen, and a typed letter is shown before its event ends. */
function batched<Handlers extends object>(reactor: Reactor, handlers: Handlers): Handlers {
  const wrapped = { ...handlers };
  for (const [name, handler] of Object.entries(handlers)) {
    Reflect.set(wrapped, name, (...given: unknown[]) => reactor.batch(() => Reflect.apply(handler, undefined, given)));
  }
  return wrapped;
}

export function assembleRestaurantPos<View extends object>(
  core: RegisterCore,
  { terms, readViewModel }: RegisterPresentation<View>,
): RestaurantPos<View> {
  const { reactor } = core;
  const shown = createStore({ view: readViewModel() });
  reactor.onRest(() => {
    const view = readViewModel();
    if (view !== shown.getState().view) shown.setState({ view });
  });

  return {
    getState: () => shown.getState().view,
    subscribe: (listener) => shown.subscribe((now, before) => listener(now.view, before.view)),
    actions: batched(reactor, createRestaurantPosActions(createActionContext(core, terms))),
    adminPinGate: core.adminPinGate,
    salePinPrompt: core.security.prompt,
    setOptions: (options) => core.setState(workspaceOf(options)),
    resume: core.resume,
    start: reactor.start,
  };
}
