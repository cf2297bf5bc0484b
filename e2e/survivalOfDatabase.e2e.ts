/** What becomes of a library whose database is deleted or damaged. */
import { checkSurvival, cutOff, damagedInside, empty, gone, noBackup, nonsense } from './harness/survival.ts';

checkSurvival([
  ['the service’s database is gone', 'service/service.db', gone],
  ['the service’s database is empty', 'service/service.db', empty],
  ['the service’s database is no database', 'service/service.db', nonsense],
  ['the service’s database is cut off', 'service/service.db', cutOff],
  ['the service’s database is damaged inside', 'service/service.db', damagedInside],
  ['the service’s database is gone, and there is no backup', 'service/service.db', noBackup(gone)],
  ['the service’s database is empty, and there is no backup', 'service/service.db', noBackup(empty)],
  ['the service’s database is no database, and there is no backup', 'service/service.db', noBackup(nonsense)],
  [
    'the service’s database is damaged inside, and there is no backup',
    'service/service.db',
    noBackup(damagedInside),
  ],
]);
