/**
 * The database's history: each script runs once, in order. Change a table by adding a script, never by
 * editing one. Ids are never used again, since the programs' caches may still hold the old row.
 */
export const migrations: readonly string[] = [
  `
  CREATE TABLE server_settings (name TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID;

  CREATE TABLE companies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    industry TEXT,
    address TEXT,
    phone_number TEXT,
    email TEXT,
    website_url TEXT,
    description TEXT,
    status TEXT NOT NULL DEFAULT 'active',
    company_admin_user_id INTEGER NOT NULL,
    ai_credits REAL NOT NULL DEFAULT 100,
    ai_speech_credits REAL NOT NULL DEFAULT 100,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE accounts (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    email TEXT NOT NULL UNIQUE,
    password_hash TEXT,
    full_name TEXT NOT NULL,
    roles TEXT NOT NULL,
    is_active INTEGER NOT NULL DEFAULT 1,
    settings TEXT NOT NULL,
    triggers_state TEXT NOT NULL,
    company_id INTEGER REFERENCES companies ON DELETE SET NULL,
    -- The company whose administrator made this account, and may delete it.
    created_from_company_id INTEGER REFERENCES companies ON DELETE SET NULL,
    ai_credits REAL NOT NULL DEFAULT 100,
    ai_speech_credits REAL NOT NULL DEFAULT 100,
    last_login TEXT,
    last_seen_platform TEXT,
    last_seen_app_version TEXT,
    last_seen_keyboard_layout TEXT,
    suspended_at TEXT,
    banned_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE sign_ins (
    id TEXT PRIMARY KEY,
    account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    refresh_hash TEXT NOT NULL UNIQUE,
    device_id TEXT,
    device_name TEXT,
    platform TEXT,
    app_version TEXT,
    created_at TEXT NOT NULL,
    last_used_at TEXT NOT NULL
  ) WITHOUT ROWID;
  CREATE INDEX sign_ins_of_account ON sign_ins (account_id);

  CREATE TABLE statistics (
    account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    resources_success INTEGER NOT NULL DEFAULT 0,
    resources_error INTEGER NOT NULL DEFAULT 0,
    chars_saved INTEGER NOT NULL DEFAULT 0,
    first_real_expansion_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE teams (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    company_id INTEGER REFERENCES companies ON DELETE CASCADE,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  -- Who sees a team's snippets, its leader included. The stamp says since when.
  CREATE TABLE team_access (
    team_id INTEGER NOT NULL REFERENCES teams ON DELETE CASCADE,
    account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    stamp INTEGER NOT NULL,
    PRIMARY KEY (team_id, account_id)
  ) WITHOUT ROWID;
  CREATE INDEX team_access_of_account ON team_access (account_id);

  -- Team memberships too: one that is accepted lasts until the member leaves.
  CREATE TABLE invitations (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    email TEXT NOT NULL,
    company_id INTEGER REFERENCES companies ON DELETE CASCADE,
    team_id INTEGER REFERENCES teams ON DELETE CASCADE,
    status TEXT NOT NULL DEFAULT 'PENDING',
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    CHECK ((company_id IS NULL) <> (team_id IS NULL))
  );
  CREATE INDEX invitations_to ON invitations (email);
  CREATE INDEX invitations_of_team ON invitations (team_id);

  CREATE TABLE folders (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    name TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    destroy_time TEXT
  );
  CREATE INDEX folders_of_account ON folders (user_id);

  CREATE TABLE snippets (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    team_id INTEGER REFERENCES teams ON DELETE CASCADE,
    folder_id INTEGER REFERENCES folders ON DELETE SET NULL,
    key TEXT NOT NULL,
    prefix TEXT,
    name TEXT NOT NULL,
    value TEXT NOT NULL,
    type TEXT NOT NULL,
    theme TEXT,
    language TEXT,
    tab_size INTEGER,
    terminal_type TEXT,
    variable_choices TEXT,
    -- A starter snippet that its owner has not touched yet.
    is_starter INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    destroy_time TEXT,
    -- Last change of anything that travels in the row, in ms: deltas go by it.
    stamp INTEGER NOT NULL
  );
  CREATE INDEX snippets_of_account ON snippets (user_id, stamp);
  CREATE INDEX snippets_of_team ON snippets (team_id, stamp);
  CREATE INDEX snippets_of_folder ON snippets (folder_id);

  -- Snippets that an account no longer sees, for the programs that still hold a copy.
  CREATE TABLE losses (
    account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    snippet_id INTEGER NOT NULL,
    stamp INTEGER NOT NULL,
    PRIMARY KEY (account_id, snippet_id)
  ) WITHOUT ROWID;

  -- Why accounts were deleted; nothing here leads back to a person.
  CREATE TABLE churn_reasons (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    reason_code TEXT NOT NULL,
    reason_text TEXT,
    os_platform TEXT,
    app_version TEXT,
    days_alive INTEGER NOT NULL,
    had_expanded INTEGER NOT NULL,
    expansions INTEGER NOT NULL,
    demo_expansions INTEGER NOT NULL,
    snippets INTEGER NOT NULL,
    created_at TEXT NOT NULL
  );

  CREATE TABLE hotkey_choices (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    type TEXT NOT NULL,
    name TEXT NOT NULL,
    hotkey TEXT NOT NULL,
    recommended INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  `,
  `
  CREATE TABLE maintenance_windows (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    scheduled_start_at TEXT NOT NULL,
    eta_minutes INTEGER NOT NULL,
    message TEXT,
    -- 'scheduled' until somebody ends it; whether it has begun follows from the time.
    status TEXT NOT NULL DEFAULT 'scheduled',
    completed_at TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE changelogs (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    title TEXT NOT NULL,
    version TEXT NOT NULL,
    date TEXT,
    description TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  CREATE TABLE error_messages (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER REFERENCES accounts ON DELETE CASCADE,
    value TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  -- Where each account stands in the guide to its first snippet.
  CREATE TABLE guides (
    account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    step TEXT NOT NULL,
    snippet_id INTEGER,
    dismissed INTEGER NOT NULL DEFAULT 0
  );
  `,
  `
  CREATE TABLE ai_commands (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    name TEXT NOT NULL,
    command TEXT NOT NULL,
    keybind TEXT,
    invoking_immediately INTEGER NOT NULL,
    billing_type TEXT NOT NULL,
    model_tier TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX ai_commands_of_account ON ai_commands (user_id);

  CREATE TABLE tickets (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    title TEXT NOT NULL,
    type TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'active',
    unread INTEGER NOT NULL DEFAULT 0,
    user TEXT NOT NULL,
    email TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX tickets_of_account ON tickets (user_id);

  CREATE TABLE ticket_messages (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    ticket_id INTEGER NOT NULL REFERENCES tickets ON DELETE CASCADE,
    user_id INTEGER REFERENCES accounts ON DELETE SET NULL,
    message TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX ticket_messages_of_ticket ON ticket_messages (ticket_id);
  `,
  `
  CREATE TABLE example_categories (id INTEGER PRIMARY KEY, name TEXT NOT NULL);
  INSERT INTO example_categories (name) VALUES ('Apps'), ('Autocorrect'), ('Coding/Scripting'),
    ('Customer Support'), ('General'), ('Internet'), ('Management'), ('Marketing'), ('Medical'),
    ('Non-English');

  CREATE TABLE examples (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    -- Accepted examples outlive their author's account.
    user_id INTEGER REFERENCES accounts ON DELETE SET NULL,
    category_id INTEGER NOT NULL REFERENCES example_categories,
    name TEXT NOT NULL,
    type TEXT NOT NULL,
    value TEXT NOT NULL,
    tags TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'pending',
    reason TEXT,
    theme TEXT,
    language TEXT,
    tab_size INTEGER,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  `,
  `ALTER TABLE accounts ADD COLUMN openai_ban_until TEXT`,
  `
  -- Each run of an AI feature: what ran and what it cost, never the text that it worked on.
  CREATE TABLE ai_usage (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    company_id INTEGER REFERENCES companies ON DELETE SET NULL,
    feature_type TEXT NOT NULL,
    command_source TEXT,
    command_name TEXT,
    command_text TEXT,
    transcription_model TEXT,
    language TEXT,
    status TEXT NOT NULL,
    error_type TEXT,
    ai_credits_consumed REAL,
    ai_speech_credits_consumed REAL,
    remaining_credits_at_time REAL NOT NULL,
    billing_owner TEXT NOT NULL,
    duration_seconds REAL,
    word_count INTEGER,
    client_app_version TEXT,
    client_app_os TEXT,
    client_whisper_language TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX ai_usage_of_account ON ai_usage (user_id, created_at);

  CREATE TABLE ai_errors (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    message TEXT NOT NULL,
    code TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  `,
  `
  -- What a form has created, by the key that it sends again when the answer got lost.
  CREATE TABLE creations (
    account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    key TEXT NOT NULL,
    row_id INTEGER NOT NULL,
    created_at INTEGER NOT NULL,
    PRIMARY KEY (account_id, key)
  ) WITHOUT ROWID;
  CREATE INDEX creations_by_age ON creations (created_at);
  CREATE INDEX losses_by_time ON losses (account_id, stamp);
  `,
  `
  -- Who signs in with Google, by Google's own id.
  ALTER TABLE accounts ADD COLUMN google_id TEXT;
  CREATE UNIQUE INDEX accounts_by_google_id ON accounts (google_id);

  -- Links in mails. Each works once, and only its hash is kept.
  CREATE TABLE mail_links (
    token_hash TEXT PRIMARY KEY,
    purpose TEXT NOT NULL,
    account_id INTEGER REFERENCES accounts ON DELETE CASCADE,
    invitation_id INTEGER REFERENCES invitations ON DELETE CASCADE,
    created_at INTEGER NOT NULL
  ) WITHOUT ROWID;
  CREATE INDEX mail_links_of_account ON mail_links (account_id);

  CREATE TABLE referrals (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    friend_email TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    UNIQUE (user_id, friend_email)
  );
  `,
  `
  -- What administrators write once and send to many. The body is HTML.
  CREATE TABLE mail_templates (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL,
    value TEXT NOT NULL,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );

  -- Each mail that the service has sent, or could not send.
  CREATE TABLE mail_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    recipient TEXT NOT NULL,
    type TEXT NOT NULL,
    subject TEXT NOT NULL,
    status TEXT NOT NULL DEFAULT 'sent',
    ses_message_id TEXT,
    error TEXT,
    -- HTML without the secrets of its links, or nothing.
    body TEXT,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX mail_log_by_time ON mail_log (created_at);

  -- Clicks on the download buttons of a web site, and what people say when they remove the program.
  -- Both come from outside this program.
  CREATE TABLE downloads (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    platform TEXT,
    os_version TEXT,
    source TEXT,
    version TEXT,
    locale TEXT,
    created_at TEXT NOT NULL
  );
  CREATE INDEX downloads_by_time ON downloads (created_at);

  CREATE TABLE uninstall_feedback (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    feedback_source TEXT,
    rating INTEGER,
    -- Codes separated by commas.
    reason_codes TEXT,
    feedback_text TEXT,
    email TEXT,
    os_platform TEXT,
    app_version TEXT,
    locale TEXT,
    user_id_hash TEXT,
    ip_hash TEXT,
    created_at TEXT NOT NULL
  );
  `,
  `
  -- With everybody's own snippets under NULL the index led each list past all of them.
  DROP INDEX snippets_of_team;
  CREATE INDEX snippets_of_team ON snippets (team_id, stamp) WHERE team_id IS NOT NULL;
  `,
  `
  -- Mails to many have one text: it stands in the first of them.
  ALTER TABLE mail_log ADD COLUMN body_in INTEGER REFERENCES mail_log ON DELETE SET NULL;
  `,
  `
  -- When each field was changed last: two computers may change different ones.
  ALTER TABLE snippets ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE ai_commands ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE mail_templates ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE changelogs ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE hotkey_choices ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE examples ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE companies ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE teams ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  ALTER TABLE folders ADD COLUMN field_times TEXT NOT NULL DEFAULT '{}';
  `,
  `
  -- What comes with the confirmation of the address, of either kind, and only once.
  ALTER TABLE accounts ADD COLUMN credits_due REAL NOT NULL DEFAULT 0;
  UPDATE accounts SET credits_due = 50 WHERE NOT is_active;
  `,
  `
  -- How many changes of libraries each run of the service has brought (safety/history.ts).
  CREATE TABLE history (
    id INTEGER PRIMARY KEY,
    run TEXT NOT NULL UNIQUE,
    changes INTEGER NOT NULL,
    -- Of the last change.
    stamp INTEGER NOT NULL
  );

  -- Where a snippet lives on that was lost and came back from a program, and in which version it came.
  CREATE TABLE returned (
    lost_id INTEGER NOT NULL,
    lost_created_at TEXT NOT NULL,
    snippet_id INTEGER NOT NULL REFERENCES snippets ON DELETE CASCADE,
    version TEXT NOT NULL,
    returned_at TEXT NOT NULL,
    PRIMARY KEY (lost_id, lost_created_at, snippet_id)
  ) WITHOUT ROWID;
  CREATE INDEX returned_as ON returned (snippet_id);
  `,
  `
  -- What a snippet says may be ten megabytes long. Columns behind it can only be read through it, so it stands last.
  CREATE TABLE new_snippets (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    user_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    team_id INTEGER REFERENCES teams ON DELETE CASCADE,
    folder_id INTEGER REFERENCES folders ON DELETE SET NULL,
    key TEXT NOT NULL,
    prefix TEXT,
    name TEXT NOT NULL,
    type TEXT NOT NULL,
    theme TEXT,
    language TEXT,
    tab_size INTEGER,
    terminal_type TEXT,
    is_starter INTEGER NOT NULL DEFAULT 0,
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    destroy_time TEXT,
    stamp INTEGER NOT NULL,
    field_times TEXT NOT NULL DEFAULT '{}',
    variable_choices TEXT,
    value TEXT NOT NULL
  );
  INSERT INTO new_snippets SELECT id, user_id, team_id, folder_id, key, prefix, name, type, theme, language,
    tab_size, terminal_type, is_starter, created_at, updated_at, destroy_time, stamp, field_times, variable_choices,
    value FROM snippets;
  DELETE FROM sqlite_sequence WHERE name = 'new_snippets';
  INSERT INTO sqlite_sequence (name, seq) SELECT 'new_snippets', seq FROM sqlite_sequence WHERE name = 'snippets';
  DROP TABLE snippets;
  ALTER TABLE new_snippets RENAME TO snippets;
  CREATE INDEX snippets_of_account ON snippets (user_id, stamp);
  CREATE INDEX snippets_of_team ON snippets (team_id, stamp) WHERE team_id IS NOT NULL;
  CREATE INDEX snippets_of_folder ON snippets (folder_id);
  `,
  `
  -- Nobody has confirmed the addresses that companies have written down for their people.
  UPDATE accounts SET is_active = 0 WHERE created_from_company_id IS NOT NULL AND google_id IS NULL;

  -- A start with --admin has taken this role from whoever runs a company.
  UPDATE accounts SET roles = json_insert(roles, '$[#]', 'ROLE_COMPANY_ADMIN')
    WHERE roles NOT LIKE '%ROLE_COMPANY_ADMIN%'
      AND id = (SELECT company_admin_user_id FROM companies WHERE companies.id = accounts.company_id);
  `,
  `
  -- What was here before runs were counted: of an old backup, too, it is known then what it lacks.
  INSERT INTO history (id, run, changes, stamp) SELECT 0, '0', 0, coalesce(max(stamp), 0) FROM (
    SELECT max(stamp) AS stamp FROM snippets
    UNION ALL SELECT max(stamp) FROM losses
    UNION ALL SELECT max(stamp) FROM team_access
  );
  `,
];
