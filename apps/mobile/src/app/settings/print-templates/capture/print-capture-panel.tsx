/*
 * Shows a capture in two stages, chosen by whether the flow holds a reading: first a button that
 * reads the setup, then the profile with its fields and the test button. Cancelling or finishing
 * clears the reading and so leads back to the first stage. `busy` comes from outside and disables
 * the fields and buttons of both stages.
 */
import { PlainInput, Row, SectionCard, SmallButton, Text } from '@brivel/ui';
import { useFlow } from '../../../common';
import { FIELD_IN_ROW } from '../../field-in-row';
import { CONFIRMED_MEASURES, createCaptureFlow, type CaptureInputs } from './capture-flow';

/**
 * Keyed by measure; the order on the screen comes from `CONFIRMED_MEASURES`.
 */
const LABELS = { widthDots: 'width in dots', heightDots: 'height in dots', dpi: 'Printer DPI (203 or 300)' };

/** Give each kind its own, by a `key`. */
export function PrintCapturePanel({ busy, ...inputs }: CaptureInputs & { readonly busy: boolean }) {
  // The flow closes over the inputs it was created with, so one already made would go on capturing
  // for its old kind and store.
  const [flow, { review, typed }] = useFlow(() => createCaptureFlow(inputs));
  // Shown so that the manager can compare it with the printer; the fields start empty and aren't
  // filled in from it.
  const profile = review?.snapshot.profile;
  return (
    <SectionCard
      title="Capture this device’s current setup"
      subtitle="ADMIN / MANAGER · physical test required before capture"
    >
      {profile ? (
        <>
          <Text variant="strong">{`Station ${review.stationId} · ${profile.model || 'Printer model not reported'} · ${profile.protocol}`}</Text>
          <Text>
            {`Supported profile: ${profile.widthDots} × ${profile.heightDots} dots at ${profile.dpi} DPI. Enter these dimensions after checking your working printer. Capture remains pending physical verification. Existing printing continues.`}
          </Text>
          <Row wrap gap="md" align="flex-end">
            {CONFIRMED_MEASURES.map((measure) => (
              <PlainInput
                key={measure}
                label={LABELS[measure]}
                inputMode="numeric"
                value={typed[measure]}
                editable={!busy}
                onChangeText={(text) => flow.type(measure, text)}
                style={FIELD_IN_ROW}
              />
            ))}
          </Row>
          <Row wrap>
            <SmallButton
              icon="printer"
              label="Test and capture original"
              disabled={busy}
              onPress={() => void flow.capture()}
            />
            <SmallButton variant="ghost" label="Cancel" disabled={busy} onPress={flow.cancel} />
          </Row>
        </>
      ) : (
        <Row wrap>
          <SmallButton label="Read current setup for review" disabled={busy} onPress={() => void flow.read()} />
        </Row>
      )}
    </SectionCard>
  );
}
