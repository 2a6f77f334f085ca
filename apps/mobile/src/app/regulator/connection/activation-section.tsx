import { canScheduleCutover, canStageCatalog } from '@brivel/regulator';
import { RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import { Checkbox, Notice, Text, TextField } from '@brivel/ui';
import { useState } from 'react';
import { ActionButton, Actions, CardSection, type SectionProps } from './card-blocks';

const BEFORE_CUTOFF = {
  title: 'Prepare the DAV2I cutover',
  text: 'Preserve the menu you already use, refresh inventory, then schedule the provider change when every check passes.',
  review: 'Review & preserve this menu',
};

const AFTER_CUTOFF = {
  title: 'Review and activate DAV2I',
  text: 'Preserve the menu you already use. Because the New Mexico cutoff has passed, Brivel activates DAV2I as soon as every check passes.',
  review: 'Review & activate DAV2I',
};

export function ActivationSection({ card, state }: SectionProps) {
  const words = state.status?.biotrackAllowed ? BEFORE_CUTOFF : AFTER_CUTOFF;
  // The card's error line stands screens above these buttons, so their own failure is repeated beside them.
  const [failure, setFailure] = useState<string | null>(null);
  async function run(action: () => Promise<void>): Promise<void> {
    setFailure(null);
    await action();
    setFailure(card.getState().actionError);
  }
  return (
    <CardSection eyebrow="ACTIVATION" title={words.title} text={words.text}>
      <Notice
        kind="success"
        message="Reviewing does not disable products. Matched products stay in their existing categories and keep their Brivel prices. Priced matches with available DAV2I inventory are enabled when inventory syncs."
      />
      <TextField
        label="MENU PRESERVING YOUR EXISTING CATALOG SETUP"
        aria-label="Catalog menu ID"
        hint="Use the Brivel menu that already contains the products, categories, and prices you want to keep."
        inputMode="numeric"
        value={state.catalogMenuText}
        onChangeText={card.typeCatalogMenu}
        onSubmit={() => canStageCatalog(state) && void run(card.stageCatalog)}
      />
      <Checkbox
        label="Set prices when products are first added to the cart"
        description="Eligible sales-floor products appear after sync. Set their price and product details when first adding them to the cart."
        checked={state.deferPricing}
        onChange={card.setDeferPricing}
      />
      <Actions>
        <ActionButton
          variant="ghost"
          label={words.review}
          disabled={!canStageCatalog(state)}
          onPress={() => void run(card.stageCatalog)}
        />
        <ActionButton
          variant="ghost"
          label={state.actionsBusy ? COPY.checkingReadiness : COPY.refreshReadiness}
          disabled={state.actionsBusy}
          onPress={() => void run(card.refreshReadiness)}
        />
        <ActionButton
          label={COPY.scheduleCutover}
          disabled={!canScheduleCutover(state)}
          onPress={() => void run(card.scheduleCutover)}
        />
      </Actions>
      {failure && failure === state.actionError ? <Text tone="danger">{failure}</Text> : null}
      {state.readiness?.status !== 'READY' && (
        <Text tone="muted">Cutover stays locked until the readiness items above are resolved.</Text>
      )}
      {canScheduleCutover(state) && (
        <Text role="status">Every check has passed. Schedule the cutover to report sales through DAV2I.</Text>
      )}
    </CardSection>
  );
}
