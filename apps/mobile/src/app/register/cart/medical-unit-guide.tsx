import { buildSettings } from '@brivel/core';
import { clamp } from '@brivel/core/values';
import { Button, IconButton, LinkButton, Row, Sheet, Text, useLayout } from '@brivel/ui';
import { useState } from 'react';
import { Image, ScrollView, View } from 'react-native';
import { openLink } from '../../common';
import { FinePrint } from '../fine-print';

const TITLE = 'Medical cannabis unit guide (NMHealth)';
const PAGE = { width: 850, height: 1100 };
const MOST_ZOOM = 3;

export function MedicalUnitGuide() {
  const [isOpen, setOpen] = useState(false);
  const { MEDICAL_UNIT_GUIDE_IMAGE_URL: picture, MEDICAL_UNIT_GUIDE_URL: original } = buildSettings;
  const close = () => setOpen(false);
  return (
    <View>
      <FinePrint>425 units per rolling 90 days · 1 g flower or 200 mg THC = 1 unit.</FinePrint>
      <LinkButton label={TITLE} onPress={() => setOpen(true)} />
      <Sheet
        visible={isOpen}
        title={TITLE}
        width={picture ? 'full' : 'form'}
        onClose={close}
        closeLabel={null}
        footer={<Button label="Close guide" aria-label="Close medical unit guide" onPress={close} />}
      >
        <Text>
          425 units per rolling 90 days. 1 unit = 1 g dried flower or 200 mg THC in edibles, creams, or oils. Units
          return daily as purchases leave the 90-day window. Reciprocal patients must track their own units.
        </Text>
        {picture ? <GuidePicture uri={picture} /> : null}
        {original ? <LinkButton external label="Original NMHealth PDF" onPress={() => openLink(original)} /> : null}
      </Sheet>
    </View>
  );
}

/** It zooms by buttons: a scroll view pinches neither on Android nor in a browser. */
function GuidePicture({ uri }: { readonly uri: string }) {
  const layout = useLayout();
  const [zoom, setZoom] = useState(1);
  const width = zoom * Math.min(PAGE.width, layout.width - 2 * layout.gutter);
  const zoomBy = (step: number) => setZoom(clamp(zoom + step, 1, MOST_ZOOM));
  return (
    <>
      <Row>
        <IconButton
          variant="secondary"
          icon="minus"
          label="Zoom out"
          disabled={zoom === 1}
          onPress={() => zoomBy(-0.5)}
        />
        <IconButton
          variant="secondary"
          icon="plus"
          label="Zoom in"
          disabled={zoom === MOST_ZOOM}
          onPress={() => zoomBy(0.5)}
        />
      </Row>
      <ScrollView horizontal>
        <Image
          source={{ uri }}
          resizeMode="contain"
          aria-label="NMHealth: Your Guide to Medical Cannabis Unit Limits"
          style={{ width, height: (width * PAGE.height) / PAGE.width }}
        />
      </ScrollView>
    </>
  );
}
