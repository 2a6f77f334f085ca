import type { GuideDefinition } from '@brivel/records';
import { completedBy } from '../completion';

const title = { en: 'Set up a scanner', es: 'Configura un escáner' };

export const scannerSetup: GuideDefinition = {
  id: 'scanner.setup',
  version: '2026.10.1',
  category: 'hardware',
  mode: 'SETUP',
  title,
  summary: {
    en: 'Connect a barcode or ID scanner and prove it with a known label.',
    es: 'Conecta un escáner de códigos de barras o identificaciones y compruébalo con una etiqueta conocida.',
  },
  keywords: title,
  entryStepId: 'connection',
  steps: [
    {
      id: 'connection',
      title: { en: "Follow the scanner's cable", es: 'Sigue el cable del escáner' },
      body: {
        en: 'Turn the scanner on and see what it is plugged into or paired with.',
        es: 'Enciende el escáner y mira a qué está conectado o vinculado.',
      },
      checkIds: [],
      actionIds: ['open_scanners'],
      question: {
        id: 'scannerConnection',
        prompt: { en: 'What is the scanner connected to?', es: '¿A qué está conectado el escáner?' },
        options: [
          {
            value: 'direct',
            label: { en: 'This device, by USB or Bluetooth', es: 'A este dispositivo, por USB o Bluetooth' },
          },
          { value: 'printer', label: { en: 'The receipt printer', es: 'A la impresora de recibos' } },
        ],
      },
      branches: [
        { answerKey: 'scannerConnection', equals: 'direct', stepId: 'direct' },
        { answerKey: 'scannerConnection', equals: 'printer', stepId: 'printer' },
      ],
      nextStepId: 'direct',
    },
    {
      id: 'direct',
      title: { en: 'Connect it to this device', es: 'Conéctalo a este dispositivo' },
      body: {
        en: 'Plug in or pair the scanner. Set it to work as a keyboard and to send Enter after each code; its manual has the setup codes.',
        es: 'Conecta o vincula el escáner. Configúralo para funcionar como teclado y enviar Intro tras cada código; su manual incluye los códigos de configuración.',
      },
      checkIds: ['scanner.configuration'],
      actionIds: ['open_scanners'],
      nextStepId: 'test',
    },
    {
      id: 'printer',
      title: { en: 'Connect it through the printer', es: 'Conéctalo mediante la impresora' },
      body: {
        en: "Plug the scanner into the printer's scanner port. The printer has to be on and connected to this device before scans can arrive.",
        es: 'Conecta el escáner al puerto de escáner de la impresora. La impresora debe estar encendida y conectada a este dispositivo para que lleguen las lecturas.',
      },
      checkIds: ['scanner.configuration'],
      actionIds: ['open_scanners', 'open_printers'],
      nextStepId: 'test',
    },
    {
      id: 'test',
      title: { en: 'Scan a known label', es: 'Escanea una etiqueta conocida' },
      body: {
        en: "Open the scanner test and scan a product label. Compare the code on the screen with the one on the label, then confirm here. Do not use a customer's ID as a test.",
        es: 'Abre la prueba del escáner y escanea la etiqueta de un producto. Compara el código de la pantalla con el de la etiqueta y confirma aquí. No uses la identificación de un cliente como prueba.',
      },
      checkIds: ['scanner.read'],
      actionIds: ['test_scan', 'open_scanners'],
    },
  ],
  completionChecks: completedBy('scanner.read'),
  aiTools: ['get_tenant_context'],
};
