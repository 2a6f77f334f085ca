import { RLD_LICENSE_ACTIVITIES } from '@brivel/regulator';
import { Chip, Row, TextField } from '@brivel/ui';
import { ActionButton, CardSection, type SectionProps } from './card-blocks';

export function LicenseSection({ card, state }: SectionProps) {
  const save = () => void card.saveLicenseProfile();
  return (
    <CardSection
      title="Classify this licensed location"
      text="Select every activity authorized at this store. Retail status controls the state cutoff."
    >
      <Row wrap>
        {RLD_LICENSE_ACTIVITIES.map(({ code, label }) => {
          const ticked = state.declaredLicenseTypes.includes(code);
          return (
            <Chip
              key={code}
              role="checkbox"
              aria-label={label}
              label={ticked ? `✓ ${label}` : label}
              selected={ticked}
              onPress={() => card.toggleLicenseType(code)}
            />
          );
        })}
      </Row>
      <TextField
        label="State license number"
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        value={state.licenseNumberText}
        onChangeText={card.typeLicenseNumber}
        onSubmit={save}
      />
      <ActionButton
        label={state.licenseSaving ? 'Saving…' : 'Save license activities'}
        disabled={state.licenseSaving || state.declaredLicenseTypes.length === 0}
        onPress={save}
      />
    </CardSection>
  );
}
