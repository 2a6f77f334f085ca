import { CANNABIS_STATE_CODE, CANNABIS_STATE_NAME, RESTAURANT_TYPE_OPTIONS } from '@brivel/api';
import { ONBOARDING_ADMIN_PIN_LENGTH, PUBLIC_SIGNUP_BUSINESS_TYPES, useTexts, type BusinessType } from '@brivel/core';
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
  const t = useTexts(onboardingTexts);
  const { isWide } = useLayout();
  const isRestaurant = form.businessType === 'restaurant';
  const keptType = hasAccountType && PUBLIC_SIGNUP_BUSINESS_TYPES.find(({ value }) => value === form.businessType);
  return (
    <>
      {!hasAccountType && (
        <ChoiceGroup
          aria-label={t.business.typeTitle}
          columns={isWide ? PUBLIC_SIGNUP_BUSINESS_TYPES.length : 1}
          options={PUBLIC_SIGNUP_BUSINESS_TYPES.map((option) => ({
            value: option.value,
            label: t.businessType(option),
            icon: BUSINESS_ICONS[option.value],
          }))}
          value={form.businessType || null}
          onChange={(businessType) => onEdit({ businessType })}
        />
      )}
      {isRestaurant && !hasAccountType && <Divider />}
      {!isRestaurant && keptType && (
        <Row>
          <Badge tone="primary" icon={BUSINESS_ICONS[keptType.value]} label={t.businessType(keptType)} />
        </Row>
      )}
      {isRestaurant ? (
        <RestaurantKinds form={form} onEdit={onEdit} onSubmit={onSubmit} />
      ) : (
        <Text tone="muted">{hasAccountType ? t.typePreserved : t.whyType}</Text>
      )}
    </>
  );
}

function RestaurantKinds({ form, onEdit, onSubmit }: PanelProps) {
  const t = useTexts(onboardingTexts);
  return (
    <>
      <Row wrap role="radiogroup" aria-label={t.restaurant.typeTitle}>
        {RESTAURANT_TYPE_OPTIONS.map((option) => (
          <Chip
            key={option.value}
            label={t.restaurantType(option)}
            selected={option.value === form.restaurantType}
            onPress={() => onEdit({ restaurantType: option.value })}
          />
        ))}
      </Row>
      {form.restaurantType === 'OTHER' && (
        <TextField
          {...SUBMITS}
          autoFocus
          label={t.describeRestaurant}
          value={form.restaurantTypeOther}
          onChangeText={(restaurantTypeOther) => onEdit({ restaurantTypeOther })}
          onSubmit={onSubmit}
        />
      )}
    </>
  );
}

export function AdminPanel({ form, onEdit, onSubmit }: PanelProps) {
  const t = useTexts(onboardingTexts);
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
          label={t.firstName}
          value={form.adminFirstName}
          onChangeText={(adminFirstName) => onEdit({ adminFirstName })}
          onSubmit={() => lastNameField.current?.focus()}
        />
        <TextField
          {...LEADS_ON}
          ref={lastNameField}
          label={t.lastName}
          value={form.adminLastName}
          onChangeText={(adminLastName) => onEdit({ adminLastName })}
          onSubmit={() => pinField.current?.focus()}
        />
      </Grid>
      <PinField
        ref={pinField}
        label={t.pin}
        length={ONBOARDING_ADMIN_PIN_LENGTH}
        returnKeyType="next"
        value={form.adminPin}
        onChangeText={(adminPin) => onEdit({ adminPin })}
        onSubmit={() => confirmField.current?.focus()}
      />
      <PinField
        ref={confirmField}
        label={t.confirmPin}
        length={ONBOARDING_ADMIN_PIN_LENGTH}
        returnKeyType="go"
        error={pinsDiffer ? t.pinsDiffer : undefined}
        value={form.adminPinConfirm}
        onChangeText={(adminPinConfirm) => onEdit({ adminPinConfirm })}
        onSubmit={onSubmit}
      />
    </>
  );
}

export function DetailsPanel({ form, onEdit, onSubmit, nameLabel }: PanelProps & { readonly nameLabel: string }) {
  const t = useTexts(onboardingTexts);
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
        label={t.email}
        keyboardType="email-address"
        value={form.contactEmail}
        onChangeText={(contactEmail) => onEdit({ contactEmail })}
        onSubmit={() => phoneField.current?.focus()}
      />
      <TextField
        {...SUBMITS}
        ref={phoneField}
        label={t.phone}
        keyboardType="phone-pad"
        value={form.contactPhone}
        onChangeText={(contactPhone) => onEdit({ contactPhone })}
        onSubmit={onSubmit}
      />
    </>
  );
}

export function AddressPanel({ form, onEdit, onSubmit }: PanelProps) {
  const t = useTexts(onboardingTexts);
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
        label={t.street}
        value={form.address}
        onChangeText={(address) => onEdit({ address })}
        onSubmit={() => cityField.current?.focus()}
      />
      <TextField
        {...LEADS_ON}
        ref={cityField}
        label={t.city}
        value={form.city}
        onChangeText={(city) => onEdit({ city })}
        onSubmit={() => (isStateFixed ? zipField : stateField).current?.focus()}
      />
      <Grid columns={isStateFixed && !isTablet ? 1 : 2} gap="lg">
        <TextField
          {...LEADS_ON}
          ref={stateField}
          label={t.state}
          editable={!isStateFixed}
          hint={isStateFixed ? t.onlyNewMexico : undefined}
          value={isStateFixed ? `${CANNABIS_STATE_NAME} (${CANNABIS_STATE_CODE})` : form.state}
          onChangeText={(text) => onEdit({ state: text.toUpperCase().slice(0, STATE_CODE_LENGTH) })}
          onSubmit={() => zipField.current?.focus()}
        />
        <TextField
          {...SUBMITS}
          ref={zipField}
          label={t.zip}
          keyboardType="number-pad"
          value={form.zip}
          onChangeText={(zip) => onEdit({ zip })}
          onSubmit={onSubmit}
        />
      </Grid>
    </>
  );
}
