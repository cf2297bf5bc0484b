/** Runs the service alone: npm run service -- --port 4123 --data DIR */
import { enableCompileCache } from 'node:module';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';

// Saves a third of the start; everything else is loaded after it. Beside the program, where nobody else can leave code.
enableCompileCache(fileURLToPath(new URL('../.compiled', import.meta.url)));

/** Nothing has to be stopped before the service runs. */
let stopService = async () => {};
let isEnding = false;
const end = () => {
  if (!isEnding) void stopService().then(() => process.exit(0));
  isEnding = true;
};
// Ctrl+C reaches it twice, by the terminal and by the script that started it.
process.on('SIGINT', end);
process.on('SIGTERM', end);
// Started by another program with a channel between them, it ends with that program: also with one that is gone by now.
process.once('disconnect', end);
if (process.connected === false) end();

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    data: { type: 'string' },
    /** This address gets an administrator's account, with the password in ADMIN_PASSWORD. */
    admin: { type: 'string' },
    'token-seconds': { type: 'string' },
    /** Takes credits for AI runs and dictation. */
    charges: { type: 'boolean' },
    origin: { type: 'string', multiple: true },
    /** How other computers reach it by a proxy on this one, such as https://snippets.example.org */
    public: { type: 'string' },
  },
});

if (values.public && !/^https?:$/.test(URL.parse(values.public)?.protocol ?? '')) {
  console.error('Give the whole public address: --public https://snippets.example.org');
  process.exit(2);
}
if (!values.data) {
  console.error('Say where the data lies: npm run service -- --port 4123 --data DIR');
  process.exit(2);
}
const password = process.env.ADMIN_PASSWORD;
if (values.admin && !password) {
  console.error('Put the password of the administrator into the variable ADMIN_PASSWORD.');
  process.exit(2);
}

const { startService } = await import('./startService.ts');
const { isDamage, suspectDataFile } = await import('./safety/dataFile.ts');
const { url, pagesUrl, stop } = await startService({
  dataDir: values.data,
  port: values.port === undefined ? undefined : Number(values.port),
  accessTokenSeconds: Number(values['token-seconds'] ?? 3600),
  charges: values.charges ?? false,
  origins: values.origin ?? [],
  publicUrl: values.public,
  // Pages keep the address over a restart.
  pageSecret: process.env.PAGE_SECRET,
  accounts:
    values.admin && password
      ? [{ email: values.admin, password, fullName: 'Administrator', roles: ['ROLE_USER', 'ROLE_ADMIN'] }]
      : [],
  // Whoever watches over it starts it again, on the last good backup.
  onDamage: () => setTimeout(() => process.exit(1), 100),
}).catch((error: unknown) => {
  if (isDamage(error)) suspectDataFile(values.data!);
  throw error;
});
stopService = stop;

console.log(`The service answers at ${url}`);
// Not into a log: whoever starts it by hand may want to point the program at it.
if (process.stdout.isTTY) console.log(`The address for the programs: ${pagesUrl}`);
else if (values.public) console.log(`The address for the programs stands in ${values.data}/service.json`);
