/*
 * Sets up a receipt printer by a route that depends on how it is connected. The first step asks
 * for the connection type, and its branches lead to separate instructions for network, USB and
 * Bluetooth. The three routes meet again at the test step, which is followed by a look at the
 * paper. The configuration check belongs to the connection-specific steps and the output check to
 * the last two; both are passed to completedBy, so saved settings and a printed receipt both
 * count.
 */
import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

/**
 * This single object fills title and keywords, so the keywords contain receipt printer but neither
 * USB, Bluetooth nor network. Adding such terms means giving keywords an object of its own, as
 * adding them here would also change the visible title.
 */
const title = { en: 'Set up a receipt printer', es: 'Configura una impresora de recibos' };

/**
 * Follow the ids and not the order of the array: network, usb and bluetooth stand side by side as
 * alternatives, and each names test as its next step. For example, answering usb matches the
 * second branch, so the path is connection, usb, test, verify. The connection step also has
 * nextStepId network, the same target as its first branch. A new connection type needs an option,
 * a branch with the same value and a step that leads to test. When the test button is unavailable,
 * verify still offers open_printers, so the person can print from the settings.
 */
export const printerSetup: GuideDefinition = {
  id: 'printer.setup',
  version: '2026.10.1',
  category: 'hardware',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Connect a new or silent printer and prove it with a test receipt.',
    es: 'Conecta una impresora nueva o que no imprime y compruébala con un recibo de prueba.',
  },
  keywords: title,
  entryStepId: 'connection',
  steps: [
    {
      id: 'connection',
      title: { en: 'Start at the printer', es: 'Empieza por la impresora' },
      body: {
        en: 'Check that the printer is on, has paper and that its cover is closed. Then look at the cables on its back.',
        es: 'Comprueba que la impresora está encendida, tiene papel y la tapa está cerrada. Después mira los cables de la parte trasera.',
      },
      checkIds: [],
      actionIds: ['open_printers'],
      question: {
        id: 'printerConnection',
        prompt: { en: 'How is the printer connected?', es: '¿Cómo está conectada la impresora?' },
        options: [
          { value: 'network', label: { en: 'Network cable or Wi-Fi', es: 'Cable de red o Wi-Fi' } },
          { value: 'usb', label: { en: 'USB cable', es: 'Cable USB' } },
          { value: 'bluetooth', label: { en: 'Bluetooth', es: 'Bluetooth' } },
        ],
      },
      branches: [
        { answerKey: 'printerConnection', equals: 'network', stepId: 'network' },
        { answerKey: 'printerConnection', equals: 'usb', stepId: 'usb' },
        { answerKey: 'printerConnection', equals: 'bluetooth', stepId: 'bluetooth' },
      ],
      nextStepId: 'network',
    },
    {
      id: 'network',
      title: { en: 'Connect the network printer', es: 'Conecta la impresora de red' },
      body: {
        en: 'Put the printer and this device on the same network. Most printers print their IP address when you hold the feed button while turning them on. Enter that address in the printer settings and save it for this register; the port is usually 9100.',
        es: 'Conecta la impresora y este dispositivo a la misma red. La mayoría imprime su dirección IP si mantienes pulsado el botón de avance al encenderla. Ingresa esa dirección en la configuración de impresoras y guárdala para esta caja; el puerto suele ser 9100.',
      },
      checkIds: ['printer.configuration'],
      actionIds: ['open_printers'],
      nextStepId: 'test',
    },
    {
      id: 'usb',
      title: { en: 'Connect the USB printer', es: 'Conecta la impresora USB' },
      body: {
        en: 'Plug the printer straight into this device and allow USB access when asked. Choose it in the printer settings and save. If it is not listed, try another cable.',
        es: 'Conecta la impresora directamente a este dispositivo y permite el acceso USB cuando se solicite. Elígela en la configuración de impresoras y guarda. Si no aparece, prueba otro cable.',
      },
      checkIds: ['printer.configuration'],
      actionIds: ['open_printers'],
      nextStepId: 'test',
    },
    {
      id: 'bluetooth',
      title: { en: 'Connect the Bluetooth printer', es: 'Conecta la impresora Bluetooth' },
      body: {
        en: "Pair the printer in this device's Bluetooth settings and make sure that no other device is connected to it. Then choose it in the printer settings and save.",
        es: 'Vincula la impresora en los ajustes de Bluetooth de este dispositivo y asegúrate de que no esté conectada a otro. Después elígela en la configuración de impresoras y guarda.',
      },
      checkIds: ['printer.configuration'],
      actionIds: ['open_printers'],
      nextStepId: 'test',
    },
    {
      id: 'test',
      title: { en: 'Print a test receipt', es: 'Imprime un recibo de prueba' },
      body: {
        en: 'Print a test receipt and watch the printer. The test creates no order and charges nobody. If the button is unavailable, continue to the next step and print the test from the printer settings.',
        es: 'Imprime un recibo de prueba y observa la impresora. La prueba no crea pedidos ni cobra a nadie. Si el botón no está disponible, continúa al siguiente paso e imprime la prueba desde la configuración de impresoras.',
      },
      checkIds: ['printer.output'],
      actionIds: ['test_print'],
      nextStepId: 'verify',
    },
    {
      id: 'verify',
      title: { en: 'Check the paper', es: 'Revisa el papel' },
      body: {
        en: 'The test receipt should be complete and easy to read. If nothing came out, check the connection in the printer settings and print their test receipt. Blank paper usually means that the roll is in the wrong way round.',
        es: 'El recibo de prueba debe salir completo y legible. Si no salió nada, revisa la conexión en la configuración de impresoras e imprime allí el recibo de prueba. Si sale en blanco, el rollo suele estar al revés.',
      },
      checkIds: ['printer.output'],
      actionIds: ['open_printers', 'refresh_checks'],
    },
  ],
  completionChecks: completedBy('printer.configuration', 'printer.output'),
  aiTools: ['get_tenant_context', 'probe_printers', 'test_print', 'register_printer', 'list_kitchen_printers'],
};
