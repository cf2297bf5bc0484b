// Gives the pages the list of the packages that the program is made of: import 'virtual:open-source-notices'.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

const ID = 'virtual:open-source-notices';

const readJson = (path) => JSON.parse(readFileSync(path, 'utf8'));

/** Packages write a person or an address as a text or as a record. */
const nameOf = (person) => (typeof person === 'string' ? person.split(/[<(]/)[0].trim() : person?.name);
const addressOf = ({ homepage, repository }) => {
  const address = homepage || (typeof repository === 'string' ? repository : repository?.url) || '';
  const web = address
    .replace(/^git\+/, '')
    .replace(/^git:/, 'https:')
    .replace(/\.git$/, '');
  return web.startsWith('http') ? web : undefined;
};

const licenseOf = ({ license, licenses }) => {
  const named = license ?? licenses?.[0] ?? '';
  return typeof named === 'string' ? named : named.type;
};

const noticeOf = (folder) => {
  const facts = readJson(join(folder, 'package.json'));
  return {
    name: facts.name,
    license: licenseOf(facts),
    link: addressOf(facts) ?? `https://www.npmjs.com/package/${facts.name}`,
    author: nameOf(facts.author) || nameOf(facts.contributors?.[0]) || nameOf(facts.maintainers?.[0]) || '',
  };
};

export const listNotices = (root) => {
  const { packages } = readJson(join(root, 'package-lock.json'));
  const folders = Object.keys(packages).filter(
    (path) => path && !packages[path].dev && !packages[path].optional,
  );
  const byName = new Map(
    folders.map((path) => noticeOf(join(root, path))).map((notice) => [notice.name, notice]),
  );
  return [...byName.values()].sort((a, b) => a.name.localeCompare(b.name));
};

export const openSourceNotices = (root) => ({
  name: 'open-source-notices',
  resolveId: (id) => (id === ID ? `\0${ID}` : undefined),
  load: (id) => (id === `\0${ID}` ? `export default ${JSON.stringify(listNotices(root))}` : undefined),
});
