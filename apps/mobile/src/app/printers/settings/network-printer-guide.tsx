/*
 * Shows numbered steps for getting a printer's IP address from its own printout, with a network
 * hint and a link to illustrated instructions where one is configured. The kind, and for Star the
 * model, picks one fixed guide. The guide names a build setting, and the link's address is read
 * from that setting.
 */
import { buildSettings } from '@brivel/core';
import { LinkButton, makeStyles, Row, space, Stack, Text } from '@brivel/ui';
import { openLink } from '../../common';
import { Hint } from './form-layout';

/**
 * The page entries are names of build settings, not addresses, and "as const" keeps them literal
 * so that they can index buildSettings. The step texts double as React keys, so no two steps
 * within a guide may read the same.
 */
const GUIDES = {
  kitchen: {
    title: 'Star SP742 network setup',
    steps: [
      'Load paper and confirm the ink ribbon is installed, then turn the printer off.',
      'Press and hold FEED, then turn the printer on.',
      'Timing matters: release FEED immediately when you hear the first beep.',
      'Find the IP Address in the Ethernet Network or Current IP Parameters section.',
    ],
    page: 'STAR_SP742_SETUP_URL',
  },
  receipt: {
    title: 'Star mC-Print3 network setup',
    steps: [
      'Load receipt paper, then hold POWER for at least one second to turn the printer off.',
      'Hold FEED, press and release POWER, and keep holding FEED.',
      'Release FEED when printing begins. Network information prints after the printer information.',
      'Find Current IP Parameters Status → IP Address.',
    ],
    page: 'STAR_MC_PRINT3_SETUP_URL',
  },
  zebra: {
    title: 'Zebra ZD421 network setup',
    steps: [
      'Load labels, close the printer, and wait until it is ready.',
      'Hold FEED + CANCEL together for about two seconds.',
      'Find the active wired or wireless IP Address on the printed network report.',
    ],
    page: 'ZEBRA_ZD421_SETUP_URL',
  },
} as const;

/**
 * The Star model has no effect when the kind is "zebra".
 */
interface NetworkPrinterGuideProps {
  readonly kind: 'star' | 'zebra';
  readonly starModel?: string;
}

/** How to make a printer print its own address. */
export function NetworkPrinterGuide({ kind, starModel = 'mC-Print3' }: NetworkPrinterGuideProps) {
  const styles = useStyles();
  // Only "SP742" selects the kitchen guide. An omitted model becomes "mC-Print3", and that or any
  // other name leads to the receipt guide.
  const starGuide = starModel === 'SP742' ? GUIDES.kitchen : GUIDES.receipt;
  const { title, steps, page } = kind === 'zebra' ? GUIDES.zebra : starGuide;
  const url = buildSettings[page];
  return (
    <Stack gap="sm" style={styles.box}>
      <Stack gap="none">
        <Text variant="eyebrow" tone="primary">
          DO THIS AT THE PRINTER
        </Text>
        <Text variant="subheading">{title}</Text>
      </Stack>
      {steps.map((step, place) => (
        <Row key={step} gap="md" align="flex-start">
          <Text variant="label" tone="onPrimary" align="center" style={styles.number}>
            {place + 1}
          </Text>
          <Text style={styles.step}>{step}</Text>
        </Row>
      ))}
      <Hint>
        The tablet and printer must use the same router. If the report shows 0.0.0.0, connect the printer to the network
        and print the report again.
      </Hint>
      {url !== '' && (
        <LinkButton external label="Open illustrated manufacturer instructions" onPress={() => openLink(url)} />
      )}
    </Stack>
  );
}

/**
 * A radius of 11 on a width and line height of 22 makes the number's background a circle, with the
 * overflow clipped to it. The flexible step text takes the remaining width, so a long instruction
 * wraps beside its number.
 */
const useStyles = makeStyles((theme) => ({
  box: { padding: space.lg, borderWidth: 1, borderColor: theme.border, borderRadius: theme.radiusLg },
  number: { width: 22, lineHeight: 22, borderRadius: 11, overflow: 'hidden', backgroundColor: theme.primary },
  step: { flex: 1 },
}));
