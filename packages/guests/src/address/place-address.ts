/*
 * Flattens a place reply into the texts of an address form. The one-line address is read first and
 * is the only required value; the components are then looked up by type, and whatever is absent
 * becomes an empty text.
 */
import { asList, asRecord, isFiniteNumber, recordsIn, trimmedText } from '@brivel/core/values';

/** A text is empty when the place lacks the value. */
export interface PlaceAddress {
  /** The whole address on one line. */
  readonly address: string;
  readonly street: string;
  readonly city: string;
  readonly state: string;
  readonly country: string;
  readonly postalCode: string;
  readonly latitude: string;
  readonly longitude: string;
}

/**
 * In order of preference, whatever the order of the reply: a place with both "Taos County" and the
 * locality "Taos" gets the city Taos.
 */
const CITY_TYPES = ['locality', 'postal_town', 'sublocality_level_1', 'administrative_area_level_2'];

/**
 * Tests for a number, not for truthiness, so latitude 0 becomes "0" and only a missing one becomes
 * empty.
 */
const coordinateText = (value: unknown) => (isFiniteNumber(value) ? String(value) : '');

export function nativeAddressFromPlace(reply: unknown): PlaceAddress {
  const place = asRecord(reply);
  const address = trimmedText(place.formattedAddress);
  if (!address) throw new Error('Address unavailable');

  const components = recordsIn(place.addressComponents);
  const component = (type: string) => components.find(({ types }) => asList(types).includes(type));
  const long = (type: string) => trimmedText(component(type)?.longText);
  // Falls back to the long text when a component has no short one.
  const short = (type: string) => trimmedText(component(type)?.shortText) || long(type);
  const location = asRecord(place.location);
  const postalCode = long('postal_code');

  // Without number and route, the street is the text before the first comma: "Old Mill, Town"
  // gives "Old Mill". A postal suffix counts only behind a code, so "1234" alone leaves the field
  // empty.
  return {
    address,
    street: [long('street_number'), long('route')].filter(Boolean).join(' ') || trimmedText(address.split(',')[0]),
    city: CITY_TYPES.map(long).find(Boolean) ?? '',
    state: short('administrative_area_level_1'),
    country: short('country') === 'US' ? 'USA' : long('country') || short('country'),
    postalCode: postalCode && [postalCode, long('postal_code_suffix')].filter(Boolean).join('-'),
    latitude: coordinateText(location.latitude),
    longitude: coordinateText(location.longitude),
  };
}
