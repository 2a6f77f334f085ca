import { brivelApi } from '@brivel/api';
import { rldTypeCategoryAutoPromptKey, shouldPromptForRldTypeCategories } from '@brivel/catalog';
import { createStore, tell } from '@brivel/core';
import { asList, asRecord } from '@brivel/core/values';
import { device, type Stop } from '@brivel/device';
import { createReactor, type Run } from '@brivel/register';
import type { SaleRegister } from '../sale-register';

const TRY_AGAIN = 'Try again from Menu > Manage > Categories.';

function question(typeCount: number): string {
  const types = `${typeCount || 'the available'} RLD product type${typeCount === 1 ? '' : 's'}`;
  return `Create menu categories from ${types}? You can also do this later from Menu > Manage > Categories.`;
}

/** Offers, once for each store and menu, to sort the regulator's products into categories by their type. */
export function createCategoryPrompt(register: SaleRegister) {
  const store = createStore({ organizing: false });
  const prompted = new Set<string>();
  const decide = (storeId: number, menuId: number, organizeByProductType: boolean) =>
    brivelApi.cannabisCompliance.decideRldTypeCategories(storeId, { menuId, organizeByProductType });

  async function organize(storeId: number, menuId: number): Promise<void> {
    store.setState({ organizing: true });
    try {
      await decide(storeId, menuId, true);
      await register.actions.onRefresh();
      void tell('RLD products organized', 'Product-type categories are ready.');
    } catch {
      void tell('Could not organize products', TRY_AGAIN);
    } finally {
      store.setState({ organizing: false });
    }
  }

  async function offer(run: Run, storeId: number, menuId: number): Promise<void> {
    // Nobody asked for the offer, so nobody misses it.
    const status = await brivelApi.cannabisCompliance.rldTypeCategoryStatus(storeId, menuId).catch(() => null);
    if (!run.isCurrent() || !shouldPromptForRldTypeCategories(status)) return;
    const answer = await device.dialogs.show({
      title: 'Organize RLD products?',
      message: question(asList(asRecord(status).distinctProductTypes).length),
      buttons: [
        { text: 'No', answer: 'no', style: 'cancel' },
        { text: 'Yes', answer: 'yes' },
      ],
    });
    if (answer === 'yes') await organize(storeId, menuId);
    else await decide(storeId, menuId, false).catch(() => tell('Could not save choice', TRY_AGAIN));
  }

  function start(): Stop {
    const reactor = createReactor();
    reactor.follow(register.subscribe);
    reactor.react(
      (view = register.getState()) => [
        view.session.businessType,
        view.status,
        view.operatingStoreId,
        view.operatingMenuId,
      ],
      (run, [businessType, status, storeId, menuId]) => {
        const key = rldTypeCategoryAutoPromptKey(businessType, status, storeId, menuId);
        if (!key || !storeId || !menuId || prompted.has(key)) return;
        prompted.add(key);
        void offer(run, storeId, menuId);
      },
    );
    return reactor.start();
  }

  return { getState: store.getState, subscribe: store.subscribe, start };
}
