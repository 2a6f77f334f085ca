/*
 * Brings a cash drawer into use in the order its parts depend on each other: first the record for
 * cash counts, then the cable to the receipt printer, then a real opening. Each step has a check
 * of its own, and the first and last of these go to completedBy. The record and the physical
 * drawer are treated as separate matters, because having one doesn't prove the other works.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * One object supplies both title and keywords, so an edit here reaches both. Printer is not among
 * these words, although the drawer is opened through one.
 */
const title = { en: 'Set up and test the cash drawer', es: 'Configura y prueba el cajón de efectivo' };

/**
 * The test step comes last because the drawer opens through the printer's drawer port, so an
 * unplugged cable or a locked drawer would make the test fail for reasons the connection step
 * covers. Its action moves real hardware, which is why the text asks the person to stand by and
 * keep the front clear. Keep that warning in both languages if the step is reworded.
 */
export const drawerSetupTest: GuideDefinition = {
  id: 'drawer.setup-test',
  version: '2026.10.1',
  category: 'hardware',
  mode: 'SETUP',
  title,
  summary: {
    en: "Check the drawer's record and cable, then open it as a test.",
    es: 'Revisa el registro y el cable del cajón y ábrelo como prueba.',
  },
  keywords: title,
  entryStepId: 'record',
  steps: [
    {
      id: 'record',
      title: { en: 'Check the drawer record', es: 'Revisa el registro de cajón' },
      body: {
        en: 'This register needs a drawer record for its cash counts. The record alone does not make the physical drawer open.',
        es: 'Esta caja necesita un registro de cajón para sus conteos de efectivo. El registro por sí solo no hace que el cajón físico se abra.',
      },
      checkIds: ['register.drawerRecord'],
      actionIds: ['open_drawers'],
      nextStepId: 'connection',
    },
    {
      id: 'connection',
      title: { en: 'Connect it to the printer', es: 'Conéctalo a la impresora' },
      body: {
        en: "Plug the drawer's cable into the drawer port of the receipt printer and unlock the drawer with its key. In the printer settings, let that printer open the drawer with receipts.",
        es: 'Conecta el cable del cajón al puerto de cajón de la impresora de recibos y desbloquéalo con su llave. En la configuración de impresoras, permite que esa impresora abra el cajón con los recibos.',
      },
      checkIds: ['drawer.configuration'],
      actionIds: ['open_printers'],
      nextStepId: 'test',
    },
    {
      id: 'test',
      title: { en: 'Open the drawer', es: 'Abre el cajón' },
      body: {
        en: 'Stand by the drawer and keep its front clear: this test really opens it. Confirm whether it opened, and close it again.',
        es: 'Quédate junto al cajón y despeja el frente: esta prueba lo abre de verdad. Confirma si se abrió y vuelve a cerrarlo.',
      },
      checkIds: ['drawer.open'],
      actionIds: ['open_cash_drawer'],
    },
  ],
  completionChecks: completedBy('register.drawerRecord', 'drawer.open'),
  aiTools: ['get_tenant_context', 'create_drawer', 'open_cash_drawer'],
};
