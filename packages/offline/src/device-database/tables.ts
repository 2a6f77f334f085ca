const catalogTable = (name: string, keyColumn: string, jsonColumn: string): string =>
  `CREATE TABLE IF NOT EXISTS ${name} (
    id TEXT PRIMARY KEY NOT NULL,
    store_id INTEGER NOT NULL,
    ${keyColumn} INTEGER NOT NULL,
    ${jsonColumn} TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  )`;

/** Younger than the rest: a database may have all the other tables and lack this one. */
export const PRODUCT_PREFERENCES_SCHEMA: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS customer_product_preferences (
    id TEXT PRIMARY KEY NOT NULL,
    customer_id INTEGER NOT NULL,
    product_id INTEGER NOT NULL,
    sentiment TEXT NOT NULL,
    note TEXT,
    client_updated_at INTEGER NOT NULL,
    sync_status TEXT NOT NULL DEFAULT 'pending',
    last_error TEXT,
    UNIQUE (customer_id, product_id)
  )`,
  'CREATE INDEX IF NOT EXISTS idx_product_preferences_sync ON customer_product_preferences (sync_status, client_updated_at)',
];

/** Version 1. Times are epoch milliseconds. */
export const DEVICE_SCHEMA: readonly string[] = [
  `CREATE TABLE IF NOT EXISTS kv_store (
    id TEXT PRIMARY KEY NOT NULL,
    value_json TEXT,
    updated_at INTEGER NOT NULL
  )`,
  `CREATE TABLE IF NOT EXISTS orders (
    id TEXT PRIMARY KEY NOT NULL,
    local_id INTEGER NOT NULL,
    server_id INTEGER,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    sync_status TEXT NOT NULL,
    business_type TEXT,
    order_json TEXT NOT NULL,
    payment_context_json TEXT,
    receipt_snapshot_json TEXT,
    last_error TEXT,
    completed_offline INTEGER NOT NULL DEFAULT 0,
    idempotency_key TEXT UNIQUE,
    compliance_json TEXT
  )`,
  'CREATE INDEX IF NOT EXISTS idx_orders_local_id ON orders (local_id)',
  'CREATE INDEX IF NOT EXISTS idx_orders_sync_status ON orders (sync_status)',
  'CREATE INDEX IF NOT EXISTS idx_orders_updated_at ON orders (updated_at)',
  `CREATE TABLE IF NOT EXISTS pending_sales (
    id TEXT PRIMARY KEY NOT NULL,
    order_local_id INTEGER NOT NULL,
    status TEXT NOT NULL,
    payment_type TEXT,
    payment_context_json TEXT,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  )`,
  'CREATE INDEX IF NOT EXISTS idx_pending_sales_order ON pending_sales (order_local_id)',
  'CREATE INDEX IF NOT EXISTS idx_pending_sales_status ON pending_sales (status)',
  `CREATE TABLE IF NOT EXISTS stripe_offline_payments (
    id TEXT PRIMARY KEY NOT NULL,
    order_local_id INTEGER NOT NULL,
    payment_intent_id TEXT,
    payment_type TEXT,
    amount REAL,
    currency TEXT,
    status TEXT NOT NULL,
    stored_offline INTEGER NOT NULL DEFAULT 0,
    gateway TEXT,
    offline_details_json TEXT,
    payload_json TEXT,
    last_error TEXT,
    forwarding_confirmed_at INTEGER,
    checkout_ready_at INTEGER,
    synced_at INTEGER,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  )`,
  'CREATE INDEX IF NOT EXISTS idx_stripe_pay_order ON stripe_offline_payments (order_local_id)',
  'CREATE INDEX IF NOT EXISTS idx_stripe_pay_status ON stripe_offline_payments (status)',
  `CREATE TABLE IF NOT EXISTS receipts (
    id TEXT PRIMARY KEY NOT NULL,
    order_id INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    order_json TEXT NOT NULL,
    customer_json TEXT,
    changes_json TEXT
  )`,
  'CREATE INDEX IF NOT EXISTS idx_receipts_order ON receipts (order_id)',
  `CREATE TABLE IF NOT EXISTS inventory_mutations (
    id TEXT PRIMARY KEY NOT NULL,
    order_id INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    payload_json TEXT NOT NULL,
    status TEXT NOT NULL,
    last_error TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS biotrack_payloads (
    id TEXT PRIMARY KEY NOT NULL,
    order_local_id INTEGER NOT NULL,
    order_server_id INTEGER,
    store_id INTEGER,
    cashier_id INTEGER,
    business_type TEXT,
    payload_type TEXT NOT NULL,
    status TEXT NOT NULL,
    payload_json TEXT NOT NULL,
    attempts INTEGER NOT NULL,
    queued_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    submitted_at INTEGER,
    last_error TEXT,
    last_response_summary TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS sync_queue (
    id TEXT PRIMARY KEY NOT NULL,
    type TEXT NOT NULL,
    business_type TEXT,
    entity_id INTEGER NOT NULL,
    status TEXT NOT NULL,
    payload_json TEXT NOT NULL,
    attempt_count INTEGER NOT NULL DEFAULT 0,
    created_at INTEGER NOT NULL,
    last_attempt_at INTEGER,
    last_error TEXT,
    depends_on_json TEXT,
    store_id INTEGER,
    cashier_id INTEGER
  )`,
  'CREATE INDEX IF NOT EXISTS idx_sync_queue_type_status ON sync_queue (type, status)',
  'CREATE INDEX IF NOT EXISTS idx_sync_queue_entity ON sync_queue (entity_id)',
  `CREATE TABLE IF NOT EXISTS sync_runs (
    id TEXT PRIMARY KEY NOT NULL,
    reason TEXT,
    status TEXT NOT NULL,
    started_at INTEGER NOT NULL,
    finished_at INTEGER,
    pending_count INTEGER NOT NULL DEFAULT 0,
    failed_count INTEGER NOT NULL DEFAULT 0,
    last_error TEXT,
    summary_json TEXT
  )`,
  `CREATE TABLE IF NOT EXISTS catalog_meta (
    id TEXT PRIMARY KEY NOT NULL,
    store_id INTEGER NOT NULL,
    menu_id INTEGER NOT NULL,
    synced_at INTEGER,
    catalog_version TEXT,
    product_count INTEGER NOT NULL DEFAULT 0,
    detail_count INTEGER NOT NULL DEFAULT 0,
    status TEXT,
    last_successful_sync_at INTEGER,
    last_full_detail_sync_at INTEGER,
    incomplete_product_ids_json TEXT,
    sync_failure_reason TEXT,
    is_offline_ready INTEGER NOT NULL DEFAULT 0
  )`,
  catalogTable('catalog_categories', 'menu_id', 'category_json'),
  catalogTable('catalog_products', 'menu_id', 'product_json'),
  catalogTable('catalog_product_details', 'product_id', 'detail_json'),
  catalogTable('catalog_bundles', 'menu_id', 'bundle_json'),
  catalogTable('catalog_addons', 'menu_id', 'addon_json'),
  catalogTable('catalog_variants', 'menu_id', 'variant_json'),
  ...PRODUCT_PREFERENCES_SCHEMA,
];
