import { CANNABIS_STATE_CODE, CANNABIS_STATE_NAME, RESTAURANT_TYPE_OPTIONS } from '@brivel/api';
import { ONBOARDING_ADMIN_PIN_LENGTH, PUBLIC_SIGNUP_BUSINESS_TYPES, type BusinessType } from '@brivel/core';
import {
  Badge,
  Chip,
  ChoiceGroup,
  Divider,
  Grid,
  PinField,
  Row,
  Text,
  TextField,
  useLayout,
  type IconName,
} from '@brivel/ui';
import { useRef } from 'react';
import type { TextInput } from 'react-native';
import type { OnboardingWizardForm } from './onboarding-form';
import { onboardingTexts } from './onboarding-texts';

interface PanelProps {
  /** With the effective business type. */
  readonly form: OnboardingWizardForm;
  readonly onEdit: (change: Partial<OnboardingWizardForm>) => void;
  readonly onSubmit: () => void;
}

const BUSINESS_ICONS: Record<BusinessType, IconName> = { restaurant: 'restaurant', retail: 'bag', cannabis: 'leaf' };
const STATE_CODE_LENGTH = 2;

const LEADS_ON = { autoCapitalize: 'none', returnKeyType: 'next' } as const;
const SUBMITS = { autoCapitalize: 'none', returnKeyType: 'go' } as const;

export function TypePanel({
  form,
  onEdit,
  onSubmit,
  hasAccountType,
}: PanelProps & { readonly hasAccountType: boolean }) {
  const { isWide } = useLayout();
  const isRestaurant = form.businessType === 'restaurant';
  const keptType = hasAccountType && PUBLIC_SIGNUP_BUSINESS_TYPES.find(({ value }) => value === form.businessType);
  return (
    <>
      {!hasAccountType && (
        <ChoiceGroup
          aria-label={onboardingTexts.business.typeTitle}
          columns={isWide ? PUBLIC_SIGNUP_BUSINESS_TYPES.length : 1}
          options={PUBLIC_SIGNUP_BUSINESS_TYPES.map((option) => ({
            value: option.value,
            label: option.label,
            icon: BUSINESS_ICONS[option.value],
          }))}
          value={form.businessType || null}
          onChange={(businessType) => onEdit({ businessType })}
        />
      )}
      {isRestaurant && !hasAccountType && <Divider />}
      {!isRestaurant && keptType && (
        <Row>
          <Badge tone="primary" icon={BUSINESS_ICONS[keptType.value]} label={keptType.label} />
        </Row>
      )}
      {isRestaurant ? (
        <RestaurantKinds form={form} onEdit={onEdit} onSubmit={onSubmit} />
      ) : (
        <Text tone="muted">
          {hasAccountType
            ? 'Your existing account type will be preserved.'
            : 'This helps us tailor your POS experience.'}
        </Text>
      )}
    </>
  );
}

function RestaurantKinds({ form, onEdit, onSubmit }: PanelProps) {
  return (
    <>
      <Row wrap role="radiogroup" aria-label={onboardingTexts.restaurant.typeTitle}>
        {RESTAURANT_TYPE_OPTIONS.map((option) => (
          <Chip
            key={option.value}
            label={option.label}
            selected={option.value === form.restaurantType}
            onPress={() => onEdit({ restaurantType: option.value })}
          />
        ))}
      </Row>
      {form.restaurantType === 'OTHER' && (
        <TextField
          {...SUBMITS}
          autoFocus
          label="Describe your restaurant"
          value={form.restaurantTypeOther}
          onChangeText={(restaurantTypeOther) => onEdit({ restaurantTypeOther })}
          onSubmit={onSubmit}
        />
      )}
    </>
  );
}

export function AdminPanel({ form, onEdit, onSubmit }: PanelProps) {
  const lastNameField = useRef<TextInput>(null);
  const pinField = useRef<TextInput>(null);
  const confirmField = useRef<TextInput>(null);
  const pinsDiffer = form.adminPinConfirm !== '' && form.adminPinConfirm !== form.adminPin;
  return (
    <>
      <Grid columns={2}>
        <TextField
          {...LEADS_ON}
          autoFocus
          label="First name"
          value={form.adminFirstName}
          onChangeText={(adminFirstName) => onEdit({ adminFirstName })}
          onSubmit={() => lastNameField.current?.focus()}
        />
        <TextField
          {...LEADS_ON}
          ref={lastNameField}
          label="Last name"
          value={form.adminLastName}
          onChangeText={(adminLastName) => onEdit({ adminLastName })}
          onSubmit={() => pinField.current?.focus()}
        />
      </Grid>
      <PinField
        ref={pinField}
        label="Register PIN (6 digits)"
        length={ONBOARDING_ADMIN_PIN_LENGTH}
        returnKeyType="next"
        value={form.adminPin}
        onChangeText={(adminPin) => onEdit({ adminPin })}
        onSubmit={() => confirmField.current?.focus()}
      />
      <PinField
        ref={confirmField}
        label="Confirm PIN"
        length={ONBOARDING_ADMIN_PIN_LENGTH}
        returnKeyType="go"
        error={pinsDiffer ? 'PINs must match.' : undefined}
        value={form.adminPinConfirm}
        onChangeText={(adminPinConfirm) => onEdit({ adminPinConfirm })}
        onSubmit={onSubmit}
      />
    </>
  );
}

export function DetailsPanel({ form, onEdit, onSubmit, nameLabel }: PanelProps & { readonly nameLabel: string }) {
  const emailField = useRef<TextInput>(null);
  const phoneField = useRef<TextInput>(null);
  return (
    <>
      <TextField
        {...LEADS_ON}
        autoFocus
        label={nameLabel}
        value={form.businessName}
        onChangeText={(businessName) => onEdit({ businessName })}
        onSubmit={() => emailField.current?.focus()}
      />
      <TextField
        {...LEADS_ON}
        ref={emailField}
        label="Contact email"
        keyboardType="email-address"
        value={form.contactEmail}
        onChangeText={(contactEmail) => onEdit({ contactEmail })}
        onSubmit={() => phoneField.current?.focus()}
      />
      <TextField
        {...SUBMITS}
        ref={phoneField}
        label="Phone"
        keyboardType="phone-pad"
        value={form.contactPhone}
        onChangeText={(contactPhone) => onEdit({ contactPhone })}
        onSubmit={onSubmit}
      />
    </>
  );
}

export function AddressPanel({ form, onEdit, onSubmit }: PanelProps) {
  const { isTablet } = useLayout();
  const cityField = useRef<TextInput>(null);
  const stateField = useRef<TextInput>(null);
  const zipField = useRef<TextInput>(null);
  const isStateFixed = form.businessType === 'cannabis';
  return (
    <>
      <TextField
        {...LEADS_ON}
        autoFocus
        label="Street address"
        value={form.address}
        onChangeText={(address) => onEdit({ address })}
        onSubmit={() => cityField.current?.focus()}
      />
      <TextField
        {...LEADS_ON}
        ref={cityField}
        label="City"
        value={form.city}
        onChangeText={(city) => onEdit({ city })}
        onSubmit={() => (isStateFixed ? zipField : stateField).current?.focus()}
      />
      <Grid columns={isStateFixed && !isTablet ? 1 : 2} gap="lg">
        <TextField
          {...LEADS_ON}
          ref={stateField}
          label="State"
          editable={!isStateFixed}
          hint={isStateFixed ? 'Cannabis businesses are currently supported in New Mexico only.' : undefined}
          value={isStateFixed ? `${CANNABIS_STATE_NAME} (${CANNABIS_STATE_CODE})` : form.state}
          onChangeText={(text) => onEdit({ state: text.toUpperCase().slice(0, STATE_CODE_LENGTH) })}
          onSubmit={() => zipField.current?.focus()}
        />
        <TextField
          {...SUBMITS}
          ref={zipField}
          label="ZIP"
          keyboardType="number-pad"
          value={form.zip}
          onChangeText={(zip) => onEdit({ zip })}
          onSubmit={onSubmit}
        />
      </Grid>
    </>
  );
}
