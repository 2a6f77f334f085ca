/**
 * Whose the device's entries are, in plain storage and among the secrets. A new entry is a line here. A line of `person`
 * is a whole name; the others stand for every name that begins with them.
 */
export const DEVICE_ENTRIES = {
  /** A sign-out forgets them. */
  person: [
    'token',
    'tenant',
    'acting_cashier',
    'active_drawer',
    'saved_station',
    'selected_cashier_id',
    'cashier_selection_completed',
    'session_cleared',
    // Sales without money: whoever signs in next must not find it switched on.
    'brivel_pos_test_mode_enabled',
    'brivel_ws_cashier',
    'brivel_ws_station',
    'brivel_ws_drawer',
    'brivel_ws_ready',
    'brivel_mobile_onboarding_profile_complete',
    'brivel_mobile_setup_wizard_complete',
  ],
  /** Whoever writes them forgets them with the sign-out, in turn with the writes. */
  login: [
    'brivel_auth_',
    'brivel_demo_session_',
    'brivel_demo_auth_',
    'brivel_demo_workspace_',
    // Reports of whoever has no store yet.
    'brivel_offline_unavailable_kovra_',
    'brivel_offline_unavailable_mobile_failure_',
  ],
  /** They stay, count for all stores of one business, and are found again there: see `businessEntryKey`. */
  business: [
    'brivel_printer',
    'brivel_ios_airprint_receipts',
    'brivel_auto_print_receipt_after_sale',
    'brivel_open_drawer_with_',
    'printers',
    'labelSize',
    'corbelle_label_size_2_5_migrated',
    'brivel_scanner_setup_completed_',
    'brivel_personal_device',
    'brivel_terminal_location_',
    'brivel_terminal_pairing_',
  ],
  /** They stay too. Their name or their text tells whose they are, and whoever reads them looks. */
  named: [
    'brivel_owner_',
    'brivel_offline_',
    'brivel_demo_offline_',
    'brivel_local_demo:',
    'operator:',
    'grant:',
    'card-route:',
    'brivel:stripe-terminal-attempts:',
    'brivel_stripe_',
    'brivel_card_reader_',
    'brivel_hardware_first_owner',
    'brivel_left_register',
    'brivel_restaurant_pos_draft:',
    'brivel_restaurant_pos_active_cart:',
    'brivel_restaurant_pos_notes:',
    'brivel_pending_stock_move_',
    'brivel:rld-',
    'brivel:scale:',
    'labelStockProfile:',
    'brivel:stripe-processing-fees:',
    'brivel_mobile_steps_passed:',
    'brivel_guidance_',
    'selected_store_id:',
    '@brivel/android-update-dismissed-version:',
    'brivel.signup.approval',
  ],
  /** Everybody's at this device. */
  device: [
    'brivel_device_install_id',
    'brivel_locale',
    'brivel_native_theme',
    'brivel_overlay_permission_',
    'brivel_first_print_origin_',
    'brivel_kitchen_auto_print_order_ids',
    'brivel_customer_display_token',
    'inactivity_timeout_seconds',
    'labelTextSize',
  ],
} as const;

export type PersonEntry = (typeof DEVICE_ENTRIES.person)[number];
export type BusinessEntry = `${(typeof DEVICE_ENTRIES.business)[number]}${string}`;
