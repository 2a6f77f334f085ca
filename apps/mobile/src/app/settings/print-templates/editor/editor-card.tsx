/*
 * Edits one template draft: its name, text size or footer, blocks and logo. Nothing is kept here;
 * each change builds a new draft and hands it to the workspace, which holds it until it is saved
 * or closed. The sections for labels and receipts appear according to what the snapshot contains,
 * not according to a kind. Protected originals and users who aren't managers get the same card
 * with its fields disabled and without the buttons for uploading, removing and saving.
 */
import type { PrintSnapshot } from '@brivel/printing';
import type { ReceiptLayoutV1 } from '@brivel/receipts';
import { Divider, PillButton, PlainInput, Row, SectionCard, SmallButton, Stack, Text } from '@brivel/ui';
import { Image } from 'react-native';
import type { TemplateEditorDraft } from '../template-workspace';
import type { TemplatesFlow, TemplatesState } from '../templates-flow';
import { BOX_FIELDS, DotsFields } from './dots-fields';
import { PrintBlocksEditor } from './print-blocks-editor';

interface EditorCardProps {
  readonly flow: TemplatesFlow;
  readonly state: TemplatesState;
  readonly draft: TemplateEditorDraft;
  /**
   * Decides what the card offers, together with whether the draft's template is a protected
   * original.
   */
  readonly isManager: boolean;
}

/**
 * A stored size outside this list highlights no pill, but is still named in the line below them.
 */
const TEXT_SIZES = ['small', 'normal', 'large', 'xlarge', 'jumbo'];
// White as the paper is, or a dark logo would vanish on a dark screen.
const LOGO_PREVIEW = { width: 200, height: 120, borderRadius: 8, backgroundColor: 'white' };

/**
 * Copies each level on the way down to the footer, so the layout in the current draft isn't
 * altered and the rest of the receipt carries over.
 */
function withFooter(layout: ReceiptLayoutV1, customText: string): ReceiptLayoutV1 {
  const { customerReceipt } = layout;
  return { ...layout, customerReceipt: { ...customerReceipt, footer: { ...customerReceipt.footer, customText } } };
}

export function EditorCard({ flow, state: { busy, assetPreview }, draft, isManager }: EditorCardProps) {
  const { snapshot } = draft;
  const { profile, label, receiptLayout, logo } = snapshot;
  // A draft without a template counts as not protected, so a manager can edit it.
  const isOriginal = Boolean(draft.template?.protectedBase);
  // Decides whether the editing buttons are there at all; `editable` also turns false during work.
  // While busy, a manager therefore still sees Save revision, but can't press it.
  const mayEdit = isManager && !isOriginal;
  const editable = mayEdit && !busy;
  // Label stock that is enabled or has branding fixes where the logo goes. Only the four box
  // fields are locked by this: the logo can still be replaced or removed.
  const isLogoLocked = Boolean(label?.stockProfile?.enabled || label?.stockProfile?.branding);
  // Replaces whole top-level fields, so callers spread the label or logo themselves to keep its
  // other values. `{ logo: undefined }` removes the logo, as the undefined overwrites it. It
  // starts from the draft of the current render: two calls from one render would lose the first,
  // so fields that change together must go in one call.
  const change = (fields: Partial<PrintSnapshot>) =>
    flow.workspace.setEditor({ ...draft, snapshot: { ...snapshot, ...fields } });

  // The preview needs both a logo in the snapshot and a loaded image; with only the logo, its
  // shortened asset id still shows. Close is offered to everyone, protected originals included,
  // and only work in progress disables it. It goes through the flow, while saving goes straight to
  // the workspace.
  return (
    <SectionCard title={isOriginal ? 'Protected original' : 'Template revision'}>
      <PlainInput
        label="Template name"
        value={draft.name}
        editable={editable}
        onChangeText={(name) => flow.workspace.setEditor({ ...draft, name })}
      />
      <Stack gap="none">
        <Text tone="muted">{`Printable area: ${profile.widthDots} × ${profile.heightDots} dots · ${profile.dpi} DPI · ${profile.protocol}`}</Text>
        <Text tone="muted">{`Renderer: ${snapshot.renderer} · Compliance field bindings are protected.`}</Text>
      </Stack>
      {label && (
        <Stack gap="sm">
          <Text variant="label">Label text size</Text>
          <Row wrap>
            {TEXT_SIZES.map((labelTextSize) => (
              <PillButton
                key={labelTextSize}
                label={labelTextSize}
                active={labelTextSize === label.labelTextSize}
                disabled={!editable}
                onPress={() => change({ label: { ...label, labelTextSize } })}
              />
            ))}
          </Row>
          <Text tone="muted">{`Selected: ${label.labelTextSize} · Modes: ${label.modes.join(', ')}`}</Text>
        </Stack>
      )}
      {receiptLayout && (
        <PlainInput
          label="Receipt footer"
          multiline
          value={receiptLayout.customerReceipt.footer.customText ?? ''}
          editable={editable}
          onChangeText={(text) => change({ receiptLayout: withFooter(receiptLayout, text) })}
        />
      )}

      <Divider />
      <PrintBlocksEditor snapshot={snapshot} disabled={!editable} onChange={change} />

      <Divider />
      <Text variant="subheading">Logo</Text>
      {logo && assetPreview ? (
        <Image
          aria-label="Uploaded logo preview"
          source={{ uri: assetPreview }}
          resizeMode="contain"
          style={LOGO_PREVIEW}
        />
      ) : null}
      <Text>
        {logo
          ? `Immutable asset ${logo.assetId.slice(0, 12)}…`
          : 'No uploaded logo. Existing captured branding remains part of the legacy renderer.'}
      </Text>
      {mayEdit && (
        <Row wrap>
          <SmallButton
            variant="ghost"
            label={busy ? 'Uploading…' : 'Upload / replace PNG or JPEG'}
            disabled={busy}
            onPress={() => void flow.pickLogo()}
          />
        </Row>
      )}
      <Text tone="muted">
        Maximum 5 MB · 4096 × 4096 pixels. Corbelle and Elk Tarn replacements retain the original logo slot. Other
        custom labels need blank stock and room above required fields.
      </Text>
      {logo && (
        <DotsFields
          names={BOX_FIELDS}
          values={logo}
          editable={editable && !isLogoLocked}
          onChange={(name, value) => change({ logo: { ...logo, [name]: value } })}
        />
      )}
      {logo && mayEdit && (
        <Row>
          <SmallButton
            variant="ghost"
            label="Remove uploaded logo"
            disabled={busy}
            onPress={() => change({ logo: undefined })}
          />
        </Row>
      )}

      <Divider />
      <Text tone="muted">
        Save creates a revision. Physical test approval and rollout enrollment are required before activation.
      </Text>
      <Row wrap>
        {mayEdit && <SmallButton label="Save revision" disabled={busy} onPress={() => void flow.workspace.save()} />}
        <SmallButton variant="ghost" label="Close" disabled={busy} onPress={() => void flow.closeDraft()} />
      </Row>
    </SectionCard>
  );
}
