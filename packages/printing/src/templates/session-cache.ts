import { validatePrintSnapshot } from './snapshot-rules';
import type { PrintTemplateContext } from './template.types';

/** What the service last said that a station prints with; null for no template. */
export type KnownSelection = { readonly id: string; readonly revisionId: string; readonly version: number } | null;

export const hasItsLogo = ({ revision: { snapshot }, assets }: PrintTemplateContext): boolean =>
  !snapshot.logo || assets.some(({ id }) => id === snapshot.logo?.assetId);

/** Verified selections, in memory, for one sign-in. No caller in the app: a station keeps its own on the device. */
export class PrintTemplateSessionCache {
  /** The resolver's own. Its keys hold the generation, so those of an earlier owner are never read again. */
  readonly selections = new Map<string, KnownSelection>();
  /** As JSON, so that nobody holds a part of what is stored. */
  private readonly contexts = new Map<string, string>();
  private owner: string | null = null;
  private generation = 0;

  /** Answers the generation that `put` wants back. */
  bind(tenant: string, session: string): number {
    const owner = JSON.stringify([tenant, session]);
    if (owner !== this.owner) this.clear();
    this.owner = owner;
    return this.generation;
  }

  clear(): void {
    this.contexts.clear();
    this.owner = null;
    this.generation++;
  }

  /** False when the owner has changed since that generation. */
  put(context: PrintTemplateContext, generation: number): boolean {
    if (this.owner === null || generation !== this.generation) return false;
    if (context.revision.id !== context.setup.activeRevisionId)
      throw new Error('Revision does not match active selection');
    validatePrintSnapshot(context.revision.snapshot);
    if (!hasItsLogo(context)) throw new Error('Required logo is not cached');
    this.contexts.set(context.setup.id, JSON.stringify(context));
    return true;
  }

  get(setupId: string): PrintTemplateContext | null {
    const context: PrintTemplateContext | null = JSON.parse(this.contexts.get(setupId) ?? 'null');
    return context;
  }
}
