import type { CannabisRoomType } from '@brivel/records';
import type { RegisterCannabisCompliance } from '@brivel/register';
import { formatRldTimestamp, withoutNoise } from '@brivel/sale-rules';
import { Button, Icon, Meter, Notice, Row, Segmented, space, Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { FinePrint } from '../fine-print';
import { MedicalUnitGuide } from './medical-unit-guide';

export interface PurchaseLimitCardProps {
  readonly compliance: RegisterCannabisCompliance;
  /** False where the warnings stand elsewhere. */
  readonly showPurchaseLimitNotices?: boolean;
  readonly onSwitchEntireCartToAdultUse?: () => void;
  readonly cannabisRoomType?: CannabisRoomType;
  readonly onCannabisRoomTypeChange?: (roomType: CannabisRoomType) => void;
  readonly cannabisRoomSelectionLocked?: boolean;
}

type OfCompliance = Pick<PurchaseLimitCardProps, 'compliance'>;

export function PurchaseLimitCard({ compliance, showPurchaseLimitNotices = true, ...props }: PurchaseLimitCardProps) {
  const { local, routingNotice, blockedMessage } = compliance;
  const isMedical = compliance.mode === 'MEDICAL';
  const isOverAllotment = isMedical && local.violations.some(({ code }) => code === 'MEDICAL_ALLOTMENT_EXCEEDED');
  return (
    <View role="group" aria-label="Cannabis purchase limits" style={styles.card}>
      <View>
        <Row justify="space-between" align="baseline">
          <Text variant="label">{isMedical ? 'Medical limits' : 'Adult-use limits'}</Text>
          <FinePrint align="right" style={styles.shrinks}>
            {compliance.providerLabel}
          </FinePrint>
        </Row>
        <DispenseRoom {...props} />
      </View>
      {isMedical ? <MedicalBalance compliance={compliance} /> : <AdultUseLimits compliance={compliance} />}
      {showPurchaseLimitNotices &&
        local.warnings.map(({ bucket, message }) => <LimitAlert key={bucket} message={message} />)}
      {routingNotice ? <LimitAlert message={routingNotice} /> : null}
      {showPurchaseLimitNotices && (
        <Notice kind={blockedMessage ? 'error' : 'success'} message={blockedMessage || confirmationOf(compliance)} />
      )}
      {isOverAllotment &&
        (local.fallback?.eligible && props.onSwitchEntireCartToAdultUse ? (
          <Button
            variant="secondary"
            icon="swap"
            label="Switch entire cart to adult use"
            onPress={props.onSwitchEntireCartToAdultUse}
          />
        ) : (
          <FinePrint tone="danger">{`Adult-use fallback unavailable: ${local.fallback?.reason ?? ''}`}</FinePrint>
        ))}
      {isMedical && <MedicalUnitGuide />}
    </View>
  );
}

export function LimitAlert({ message }: { readonly message: string }) {
  return (
    <Row role="alert" aria-live="polite" align="flex-start">
      <Icon name="warning" tone="warning" size={18} />
      <FinePrint tone="default" style={styles.shrinks}>
        {message}
      </FinePrint>
    </Row>
  );
}

function confirmationOf({ gapSalesEnabled, mode }: RegisterCannabisCompliance): string {
  if (!gapSalesEnabled) return 'Authoritative quote matches this cart.';
  return mode === 'MEDICAL'
    ? 'Gap fallback: live RLD medical eligibility and allotment are required before saving and payment. Reporting will be replayed.'
    : 'Gap fallback: local checks passed. Reporting will be replayed to RLD.';
}

const ROOMS = [
  { value: 'retail', label: 'Retail' },
  { value: 'consumption', label: 'Consumption' },
] as const;

function DispenseRoom({
  cannabisRoomType = 'retail',
  onCannabisRoomTypeChange,
  cannabisRoomSelectionLocked,
}: Omit<PurchaseLimitCardProps, 'compliance'>) {
  const choice = onCannabisRoomTypeChange && (
    <Segmented
      kind="radios"
      aria-label="Dispense room"
      options={ROOMS}
      value={cannabisRoomType}
      onChange={onCannabisRoomTypeChange}
      uneven
    />
  );
  const fixedRoom = <FinePrint>{cannabisRoomType === 'consumption' ? 'Consumption Area' : 'Retail'}</FinePrint>;
  const room = cannabisRoomSelectionLocked ? fixedRoom : choice;
  return (
    room && (
      <Row justify="space-between">
        <FinePrint>Dispense room</FinePrint>
        {room}
      </Row>
    )
  );
}

const ADULT_USE_BUCKETS = [
  { bucket: 'adultFlowerGrams', caption: 'Flower', unit: ' g' },
  { bucket: 'adultConcentrateGrams', caption: 'Extract', unit: ' g' },
  { bucket: 'adultEdibleThcMg', caption: 'Edible THC', unit: ' mg' },
  { bucket: 'immaturePlantCount', caption: 'Immature plants', unit: '' },
] as const;

/** A scale shows hundredths, but two ounces are 56.69904625 g, and the state weighs some packages as finely. */
const usedShown = (used: number) => Math.round(used * 100) / 100;
/** Rounded down, so that what is shown may be sold. */
const leftShown = (left: number) => Math.floor(withoutNoise(left * 100)) / 100;

function AdultUseLimits({ compliance: { local } }: OfCompliance) {
  return (
    <View>
      {ADULT_USE_BUCKETS.map(({ bucket, caption, unit }) => {
        const used = local.totals[bucket];
        const isOver = used > local.limits[bucket];
        const isNear = local.warnings.some((warning) => warning.bucket === bucket);
        return (
          <Row key={bucket}>
            <FinePrint tone={isOver ? 'danger' : used > 0 ? 'default' : 'muted'} bold={isOver} style={styles.figures}>
              {`${caption}: ${usedShown(used)}${unit} (${leftShown(local.remaining[bucket])}${unit} left)`}
            </FinePrint>
            <View style={styles.meter}>
              <Meter
                aria-label={caption}
                value={used}
                max={local.limits[bucket]}
                tone={isOver ? 'danger' : isNear ? 'warning' : 'primary'}
              />
            </View>
          </Row>
        );
      })}
    </View>
  );
}

function MedicalBalance({ compliance: { local, medicalVerification: verification } }: OfCompliance) {
  const standing = verification?.current ? 'State card and balance verified' : 'State verification required';
  return (
    <View>
      <FinePrint bold tone={verification?.current ? 'success' : 'warning'}>
        {verification?.cardType ? `${standing} · ${verification.cardType}` : standing}
      </FinePrint>
      {verification?.checkedAt != null && (
        <FinePrint>{`Last checked: ${formatRldTimestamp(verification.checkedAt)}`}</FinePrint>
      )}
      <View style={styles.balance}>
        <FinePrint tone="default">{`Balance before: ${local.medicalBalance?.beforeUnits ?? 'Unavailable'}`}</FinePrint>
        <FinePrint tone="default">{`Cart units: ${local.totals.medicalUnits}`}</FinePrint>
        <FinePrint tone="default" bold>
          {`Projected remaining: ${local.medicalBalance?.projectedUnits ?? 'Unavailable'}`}
        </FinePrint>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.xs, paddingHorizontal: space.lg, paddingVertical: 6 },
  shrinks: { flexShrink: 1 },
  figures: { flex: 1 },
  meter: { width: 72 },
  balance: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.md },
});
