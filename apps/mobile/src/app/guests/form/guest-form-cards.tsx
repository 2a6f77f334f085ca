import { nativePlacesClient, type GuestCrmForm } from '@brivel/guests';
import { GoogleAddressSearch } from '@brivel/guests/views';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { Badge, Button, Card, Grid, Row, Segmented, Text, TextField, useLayout, type TextFieldProps } from '@brivel/ui';
import { useState, type ReactNode } from 'react';
import { BirthDateFields } from './birth-date-fields';
import type { GuestFormFlow, GuestFormState } from './guest-form-flow';

type TypedField = Exclude<keyof GuestCrmForm, 'customerType' | 'otherInfoId'>;

const CUSTOMER_TYPES = [
  { value: 'Recreational', label: 'Recreational' },
  { value: 'Medical', label: 'Medical' },
] as const;
const NAME = { autoCapitalize: 'words' } as const;
const PHONE = { inputMode: 'tel' } as const;
const DATE = { placeholder: 'YYYY-MM-DD' } as const;

export function GuestFormCards({ flow, state }: { readonly flow: GuestFormFlow; readonly state: GuestFormState }) {
  const { form } = state;
  const [places] = useState(nativePlacesClient);
  const columns = useLayout().isTablet ? 2 : 1;
  const isCannabis = isCannabisBusiness(state.businessType);
  const isMedical = form.customerType === 'Medical';

  const field = (label: string, name: TypedField, input?: Partial<TextFieldProps>) => (
    <TextField
      key={name}
      label={label}
      autoCorrect={false}
      value={form[name]}
      onChangeText={(text) => flow.change({ [name]: text })}
      {...input}
    />
  );
  const savesIf = (isLast: boolean): Partial<TextFieldProps> =>
    isLast ? { returnKeyType: 'done', onSubmit: () => void flow.save() } : { returnKeyType: 'next' };

  return (
    <>
      <FormCard title="Basic information" mark={<Badge tone="warning" label="REQUIRED" />}>
        <Grid columns={columns}>
          {field('First Name *', 'firstName', NAME)}
          {field('Last Name *', 'lastName', NAME)}
        </Grid>
        <BirthDateFields value={form.dateOfBirth} onChange={(dateOfBirth) => flow.change({ dateOfBirth })} />
        {field('Gender', 'gender')}
      </FormCard>

      <FormCard title="Contact details">
        <Grid columns={columns}>
          {field(isCannabis ? 'Mobile' : 'Mobile *', 'mobileNumber', PHONE)}
          {isCannabis && field('Alternate Phone', 'alternatePhone', PHONE)}
          {field('Email', 'emailId', { inputMode: 'email', autoCapitalize: 'none' })}
        </Grid>
      </FormCard>

      <FormCard title="Guest address" mark={<Badge label="OPTIONAL" />}>
        <GoogleAddressSearch
          client={places}
          disabled={state.saving || state.deleting}
          address={JSON.stringify([form.street, form.street2, form.city, form.state, form.postalCode, form.country])}
          onBusyChange={flow.setAddressBusy}
          onSelect={({ street, city, state: region, country, postalCode }) =>
            flow.change({ street, city, state: region, country, postalCode })
          }
        />
        <Grid columns={columns}>
          {field('Street', 'street')}
          {field('Apartment, suite, etc.', 'street2')}
        </Grid>
        <Grid columns={2}>
          {field('City', 'city')}
          {field('State', 'state')}
          {field('Postal Code', 'postalCode')}
          {field('Country', 'country', savesIf(!isCannabis))}
        </Grid>
      </FormCard>

      {isCannabis && (
        <FormCard title="Purchase eligibility">
          <Segmented
            kind="radios"
            aria-label="Customer type"
            options={CUSTOMER_TYPES}
            value={form.customerType}
            onChange={(customerType) => flow.change({ customerType })}
          />
          <Grid columns={columns}>
            {field('Driver License #', 'driverLicenseNumber')}
            {field('Driver License Expiration', 'driverLicenseExp', { ...DATE, ...savesIf(!isMedical) })}
            {isMedical && field('MMJ State ID *', 'mmjStateIDNumber')}
            {isMedical && field('MMJ Expiration', 'mmjStateIDExp', DATE)}
            {isMedical && field('Medical Purchase Limit', 'cardLimit', { inputMode: 'decimal', ...savesIf(true) })}
          </Grid>
          {isMedical && (
            <Button
              variant="secondary"
              icon="medical"
              label="Verify Medical ID"
              busy={state.verifying}
              onPress={() => void flow.verifyMedicalId()}
            />
          )}
        </FormCard>
      )}
    </>
  );
}

interface FormCardProps {
  readonly title: string;
  readonly mark?: ReactNode;
  readonly children: ReactNode;
}

function FormCard({ title, mark, children }: FormCardProps) {
  return (
    <Card>
      <Row justify="space-between">
        <Text variant="subheading">{title}</Text>
        {mark}
      </Row>
      {children}
    </Card>
  );
}
