/*
 * Edits the blocks of a print template without changing the snapshot passed in: each edit returns
 * a new one. Blocks are addressed by their position in the list. `nextType` and `nextBinding` only
 * work out a partial change, in the form that `changeBlock` merges into a block.
 */
import {
  DEFAULT_BLOCK_FONT,
  PRINT_BLOCK_TYPES,
  PRINT_TEMPLATE_BINDINGS,
  type PrintSnapshot,
  type PrintTemplateBlock,
  type PrintTemplateKind,
} from '@brivel/printing';

interface Offer {
  readonly types: readonly PrintTemplateBlock['type'][];
  readonly bindings: readonly string[];
  /** What a block prints when it has just become a field. */
  readonly firstField: string;
}

/**
 * The order matters: it is the order in which types and bindings are stepped through.
 */
const OFFERS: Readonly<Record<PrintTemplateKind, Offer>> = {
  LABEL: { types: PRINT_BLOCK_TYPES, bindings: PRINT_TEMPLATE_BINDINGS, firstField: 'productName' },
  RECEIPT: {
    types: ['text', 'field', 'separator'],
    bindings: ['seller', 'retailLicense', 'employee', 'total'],
    firstField: 'retailLicense',
  },
};

/**
 * Adding or changing a block also moves the snapshot to the structured renderer.
 */
const withBlocks = (snapshot: PrintSnapshot, blocks: readonly PrintTemplateBlock[]): PrintSnapshot => ({
  ...snapshot,
  renderer: 'structured-v1',
  blocks,
});

export function addBlock(snapshot: PrintSnapshot, now: number): PrintSnapshot {
  const blocks = snapshot.blocks ?? [];
  // Leaves 8 dots free on either side, as x starts at 8: a width of 300 gives 284, a width of 384
  // gives the full 320.
  const width = Math.min(320, snapshot.profile.widthDots - 16);
  // The count keeps two blocks apart that are added to a growing list with the same `now`.
  const id = `block-${now}-${blocks.length}`;
  return withBlocks(snapshot, [
    ...blocks,
    { id, type: 'text', x: 8, y: 8, width, height: 32, text: 'Your text', fontSize: DEFAULT_BLOCK_FONT },
  ]);
}

export function changeBlock(
  snapshot: PrintSnapshot,
  position: number,
  change: Partial<PrintTemplateBlock>,
): PrintSnapshot {
  return withBlocks(
    snapshot,
    (snapshot.blocks ?? []).map((block, at) => (at === position ? { ...block, ...change } : block)),
  );
}

/**
 * Leaves the renderer as it is, and a snapshot without blocks stays without them.
 */
export function removeBlock(snapshot: PrintSnapshot, position: number): PrintSnapshot {
  return { ...snapshot, blocks: snapshot.blocks?.filter((_, at) => at !== position) };
}

export function nextType(kind: PrintTemplateKind, block: PrintTemplateBlock): Partial<PrintTemplateBlock> {
  const { types, firstField } = OFFERS[kind];
  // Receipts go from text to field to separator and back to text. A type that isn't offered has
  // index -1, so it moves to the first.
  const type = types[types.indexOf(block.type) + 1] ?? 'text';
  // `field` is set even when undefined, since merging a change that lacks it would keep the old
  // binding.
  return { type, field: type === 'field' ? firstField : undefined };
}

/** After the last binding comes none. */
export function nextBinding(kind: PrintTemplateKind, { field }: PrintTemplateBlock): Partial<PrintTemplateBlock> {
  const { bindings } = OFFERS[kind];
  // A receipt block with no field has index -1 and gets `seller`; one on `total` runs past the end
  // and gets none.
  return { field: bindings[bindings.indexOf(field ?? '') + 1] };
}

export const captionOf = ({ field, text, type }: PrintTemplateBlock): string => (field ? `{${field}}` : text || type);
