/**
 * Translates the English messages of device tests into Spanish when they are shown. A message that
 * is always worded the same is looked up as a whole; one that carries a count or a name goes
 * through a list of fragments, replaced one after another. Both tables match the English text
 * exactly, punctuation included, so rewording a message at its source without changing it here
 * brings the English back, in whole or in part, with no error. Near-identical entries are separate
 * messages, and each needs its own row.
 */
const WHOLE_MESSAGES = new Map([
  ['Choose a store and register first.', 'Elige primero una tienda y una caja.'],
  [
    'Use the supported device settings to check this action manually.',
    'Usa la configuración del dispositivo compatible para revisar esta acción manualmente.',
  ],
  ['This test is unavailable on this device.', 'Esta prueba no está disponible en este dispositivo.'],
  ['This device action is unavailable.', 'Esta acción no está disponible en este dispositivo.'],
  [
    'Open printer settings for this register before testing.',
    'Abre la configuración de impresoras de esta caja antes de realizar la prueba.',
  ],
  [
    'The proposed saved printer is not available in this register configuration. Open Printers settings to run its test.',
    'La impresora propuesta no está disponible en la configuración de esta caja. Abre Impresoras para ejecutar su prueba.',
  ],
  [
    'Choose the exact receipt printer in Printers settings and run its test. This guide does not guess among multiple printers.',
    'Selecciona la impresora de recibos exacta en Impresoras y ejecuta su prueba. La guía requiere una selección inequívoca.',
  ],
  [
    'Opening a drawer needs the Brivel native hardware bridge. Use a supported app.',
    'Abrir una caja requiere el puente de hardware nativo de Brivel. Usa una aplicación compatible.',
  ],
  [
    'The proposed saved printer is not available in this register configuration. Open Printers settings to run its drawer test.',
    'La impresora propuesta no está disponible en esta caja. Abre Impresoras para probar la apertura del cajón.',
  ],
  [
    'Choose the exact drawer-capable printer in Printers settings and run its test.',
    'Selecciona la impresora compatible con el cajón en Impresoras y ejecuta su prueba.',
  ],
  ['Check whether the drawer opened.', 'Comprueba si el cajón se abrió.'],
  ['Configure the network scale for this register first.', 'Configura primero la báscula de red de esta caja.'],
  ['Configure the scale for this register first.', 'Configura primero la báscula de esta caja.'],
  ['Update the native app to test the network scale.', 'Actualiza la aplicación nativa para probar la báscula de red.'],
  [
    'Reader discovery and connection belong to the existing checkout Terminal session. Open Card reader settings or checkout to inspect the reader. No payment is started by this guide.',
    'La detección y conexión del lector pertenecen a la sesión de Terminal del cobro existente. Abre la configuración del lector o el cobro para revisarlo. La guía no inicia un pago.',
  ],
  [
    'Reader discovery and connection belong to the checkout Terminal session. Inspect the reader in the existing connection screen. This guide does not start a payment or a second Terminal connection.',
    'La detección y conexión del lector pertenecen a la sesión de Terminal del cobro. Revisa el lector en la pantalla de conexión existente. La guía no inicia un pago ni otra conexión.',
  ],
  [
    'Use the Scanners settings test to scan a known label. Confirm the displayed barcode matches the label. This guide records your observation; no hardware discovery is implied.',
    'Usa la prueba en Escáneres con una etiqueta conocida. Comprueba que el código mostrado coincide con la etiqueta. La guía registra tu observación manual.',
  ],
  [
    'Use the existing Scanners settings test to scan a known label. Confirm the displayed barcode matches the label. Your confirmation is recorded as an operator observation.',
    'Usa la prueba existente de Escáneres con una etiqueta conocida. Comprueba que el código coincide. Tu confirmación se registra como observación del operador.',
  ],
  [
    'This device-local printer cannot be safely matched to the selected saved register printer. Run the existing Printers settings test for the selected register, then confirm the observed output here.',
    'No se pudo vincular de forma segura la impresora local con una impresora guardada de esta caja. Ejecuta la prueba existente de Impresoras para la caja seleccionada y confirma aquí el resultado observado.',
  ],
  [
    'Use the existing Printers settings drawer test. This device-local drawer cannot be safely matched to a saved printer for the selected register.',
    'Usa la prueba existente del cajón en Impresoras. No se pudo vincular de forma segura este cajón local con una impresora guardada de la caja seleccionada.',
  ],
  [
    'Reprint only the paid order receipt from existing Order Details. Confirm that the correct order receipt physically printed. A dummy printer test does not complete receipt recovery; do not charge the order again.',
    'Reimprime solo el recibo del pedido pagado desde Detalles del pedido. Confirma que salió físicamente el recibo correcto. Una prueba de impresora no completa la recuperación del recibo; no vuelvas a cobrar el pedido.',
  ],
  [
    'Use the existing kitchen workflow to send a test ticket for the intended order type and routing rule. Check the expected kitchen destination, then explicitly confirm the observed result here. This guide does not create or charge an order.',
    'Usa el flujo de cocina existente para enviar un ticket de prueba del tipo de pedido y regla de destino deseados. Comprueba el destino esperado y confirma aquí el resultado observado. La guía no crea ni cobra pedidos.',
  ],
  [
    'Local queue storage could not be read or validated. Inspect the existing sync screen; no queue was retried or cleared.',
    'No se pudo leer o validar el almacenamiento de las colas. Revisa la pantalla de sincronización existente. No se reintentó ni borró ninguna cola.',
  ],
  [
    'Local queue storage could not be read or validated. Inspect Device Network; no queue was retried or cleared.',
    'No se pudo leer o validar el almacenamiento de las colas. Revisa Red del dispositivo. No se reintentó ni borró ninguna cola.',
  ],
]);

/** For messages with a count or a name in them. A longer fragment stands before a word that it contains. */
const FRAGMENTS = [
  ['Device-wide pending queues:', 'Colas pendientes de este dispositivo:'],
  ['orders/compliance submissions', 'pedidos/envíos de cumplimiento'],
  ['fulfillment', 'entrega'],
  ['operations', 'operaciones'],
  ['orders', 'pedidos'],
  ['card reconciliation', 'conciliación de tarjetas'],
  [
    'Legacy rows are not safely attributable to one store.',
    'Los registros antiguos no se pueden atribuir con seguridad a una tienda.',
  ],
  [
    'Native Terminal-held payments/outbox status is unavailable here; inspect the existing device sync screen.',
    'El estado de los pagos y la bandeja de salida del Terminal nativo no está disponible aquí; revisa la pantalla existente de sincronización del dispositivo.',
  ],
  [
    'SQLite outbox and Terminal-held payments require the existing device sync screen; their status is unavailable here.',
    'La bandeja de salida de SQLite y los pagos del Terminal requieren la pantalla existente de sincronización; su estado no está disponible aquí.',
  ],
  [
    'configured printers. Configuration does not prove physical printing.',
    'impresoras configuradas. La configuración no demuestra la impresión física.',
  ],
  [
    'locally exposed printer(s). Network and AirPrint printers may require manual configuration. Enumeration does not prove physical output.',
    'impresoras locales disponibles. Las impresoras de red y AirPrint pueden requerir configuración manual. La detección no demuestra la impresión física.',
  ],
  [
    'Print dialog requested. Check that the test receipt actually printed.',
    'Se solicitó el diálogo de impresión. Comprueba que el recibo de prueba se imprimió.',
  ],
  [
    'Test receipt dispatched. Check that the test receipt actually printed.',
    'Se envió el recibo de prueba. Comprueba que se imprimió.',
  ],
  ['Check the test receipt before confirming.', 'Revisa el recibo de prueba antes de confirmar.'],
] as const;

/** A device test writes in English. Each fragment is replaced only once, which spares most names that repeat it. */
export function guidanceRuntimeMessage(message: string, language: string = 'en'): string {
  // For Spanish, a whole match returns at once and no fragment is tried. Otherwise each fragment
  // works on the text the previous one left: 'Device-wide pending queues: 2 orders' first gets its
  // Spanish opening, then 'orders' becomes 'pedidos', and the 2 stays. If 'orders' ran before
  // 'orders/compliance submissions', the longer fragment would no longer match. A message that
  // matches nothing comes back in English. In `replace` a dollar sign in the Spanish text can have
  // a special meaning, so new fragments should avoid it.
  if (language !== 'es') return message;
  return (
    WHOLE_MESSAGES.get(message) ??
    FRAGMENTS.reduce((text, [english, spanish]) => text.replace(english, spanish), message)
  );
}
