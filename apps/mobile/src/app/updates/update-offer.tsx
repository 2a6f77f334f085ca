import { openAndroidUpdate, useAndroidUpdateNotice, type AndroidUpdateNoticeState } from '@brivel/api';
import { defineTexts, useTexts } from '@brivel/core';
import { IconTile, ListRow, ListSection, Notice, Stack, toneTint, useTheme } from '@brivel/ui';
import { useState } from 'react';

const texts = defineTexts({
  en: {
    required: 'Required app update',
    available: 'App update available',
    advice: 'Install the approved update without uninstalling or clearing device data.',
    notOpened: 'The update could not be opened on this device. Try again, or contact Brivel support.',
  },
  es: {
    required: 'Actualización obligatoria',
    available: 'Actualización disponible',
    advice: 'Instale la actualización aprobada sin desinstalar la aplicación ni borrar los datos del dispositivo.',
    notOpened:
      'No se pudo abrir la actualización en este dispositivo. Inténtelo de nuevo o comuníquese con el soporte de Brivel.',
  },
});

/** Leads to the newer release, while there is one. */
export function UpdateOffer() {
  const t = useTexts(texts);
  const notice = useAndroidUpdateNotice();
  const theme = useTheme();
  const [progress, setProgress] = useState<'idle' | 'opening' | 'failed'>('idle');
  if (!notice) return null;

  function open(update: AndroidUpdateNoticeState): void {
    setProgress('opening');
    openAndroidUpdate(update).then(
      () => setProgress('idle'),
      () => setProgress('failed'),
    );
  }

  return (
    <Stack gap="sm">
      <ListSection>
        <ListRow
          leading={<IconTile name="download" tone={notice.required ? 'warning' : 'success'} />}
          label={notice.required ? t.required : t.available}
          description={t.advice}
          busy={progress === 'opening'}
          onPress={() => open(notice)}
          style={notice.required && { backgroundColor: toneTint(theme, 'warning') }}
        />
      </ListSection>
      {progress === 'failed' && <Notice kind="error" message={t.notOpened} />}
    </Stack>
  );
}
