/*
 * Edits the additional blocks of a print template. It keeps no state of its own: a press or a
 * keystroke derives a new snapshot through the block edits and hands it to `onChange`, and the
 * cards, the layout guide and the receipt order are drawn again from the snapshot that comes back.
 * Labels get dot positions and a picture, while receipts get only the order of their rows.
 */
import { device } from '@brivel/device';
import {
  DEFAULT_BLOCK_FONT,
  MAX_BLOCK_CHARACTERS,
  MAX_PRINT_BLOCKS,
  type PrintSnapshot,
  type PrintTemplateBlock,
} from '@brivel/printing';
import { Card, Notice, PlainInput, Row, SmallButton, Stack, Text } from '@brivel/ui';
import { addBlock, captionOf, changeBlock, nextBinding, nextType, removeBlock } from './block-edits';
import { BOX_FIELDS, DotsFields } from './dots-fields';
import { LayoutGuide } from './layout-guide';

interface PrintBlocksEditorProps {
  readonly snapshot: PrintSnapshot;
  readonly disabled: boolean;
  readonly onChange: (snapshot: PrintSnapshot) => void;
}

/**
 * The box fields and the font size go through one list, so that a label block's numbers share a
 * single `DotsFields` and one change handler.
 */
const BLOCK_FIELDS = [...BOX_FIELDS, 'fontSize'] as const;

/** It checks nothing: a draft is validated when it is saved. */
export function PrintBlocksEditor({ snapshot, disabled, onChange }: PrintBlocksEditorProps) {
  const { kind, profile } = snapshot;
  // A snapshot may come without blocks; an empty list then lets the limit, the cards and the guide
  // work as usual.
  const blocks = snapshot.blocks ?? [];
  // Branding blocks only the adding of further blocks. Cards that are already there stay editable
  // unless `disabled` is set.
  const isBranded = Boolean(snapshot.label?.stockProfile?.branding);

  // `at` is the block's place in this render and says which one to change or remove; `block.id` is
  // the key. If the first of three is removed, the former Block 2 becomes Block 1 but keeps its
  // own card and input.
  function blockCard(block: PrintTemplateBlock, at: number) {
    // Each change starts from the snapshot of this render, so two calls before the next render
    // would both build on the same one, and the later would win.
    const change = (fields: Partial<PrintTemplateBlock>) => onChange(changeBlock(snapshot, at, fields));
    // A separator has neither a text nor a field to choose, so those two controls are left out for
    // it.
    const hasContent = block.type !== 'separator';
    return (
      <Card key={block.id} title={`Block ${at + 1} · ${block.type}`}>
        <Row wrap>
          <SmallButton
            variant="ghost"
            label={`Change type (${block.type})`}
            disabled={disabled}
            onPress={() => change(nextType(kind, block))}
          />
          {hasContent && (
            <SmallButton
              variant="ghost"
              label={`Field: ${block.field || 'static text'} (change)`}
              disabled={disabled}
              onPress={() => change(nextBinding(kind, block))}
            />
          )}
        </Row>
        {hasContent && (
          <PlainInput
            label={`Block ${at + 1} text`}
            hideLabel
            maxLength={MAX_BLOCK_CHARACTERS}
            value={block.text ?? ''}
            editable={!disabled}
            onChangeText={(text) => change({ text })}
          />
        )}
        {kind === 'LABEL' && (
          <DotsFields
            names={BLOCK_FIELDS}
            values={{ ...block, fontSize: block.fontSize ?? DEFAULT_BLOCK_FONT }}
            editable={!disabled}
            onChange={(name, value) => change({ [name]: value })}
          />
        )}
        <Row>
          <SmallButton
            variant="danger"
            label="Remove block"
            disabled={disabled}
            onPress={() => onChange(removeBlock(snapshot, at))}
          />
        </Row>
      </Card>
    );
  }

  return (
    <Stack gap="md">
      <Text variant="subheading">Additional blocks</Text>
      <Text tone="muted">
        Required cannabis fields and warnings remain protected below these blocks. Labels use printer-dot positions.
        Receipt additions print as header rows in the listed order. Barcode and QR additions are available for labels.
      </Text>
      {isBranded && (
        <Notice
          kind="info"
          message="Branded labels preserve their original layout. Replace the logo in its locked slot; additional blocks require a separate blank-stock setup."
        />
      )}
      <Row>
        <SmallButton
          variant="ghost"
          icon="plus"
          label="Add block"
          disabled={disabled || isBranded || blocks.length >= MAX_PRINT_BLOCKS}
          onPress={() => onChange(addBlock(snapshot, device.clock.now()))}
        />
      </Row>
      {blocks.map(blockCard)}
      {kind === 'LABEL' ? (
        <>
          <Text variant="label">Layout guide · decoration bounds</Text>
          <LayoutGuide profile={profile} blocks={blocks} />
          <Text tone="muted">Approve a physical test before activation.</Text>
        </>
      ) : (
        <Text>{`Receipt header order: ${blocks.map(captionOf).join(' → ') || 'No additional rows'}`}</Text>
      )}
    </Stack>
  );
}
