/** What becomes of a library when another file of the program is deleted or damaged. */
import { checkSurvival, damagedInside, gone, nonsense } from './harness/survival.ts';

checkSurvival([
  ['all that the service has is gone', 'service', gone],
  ['the service’s secret is gone', 'service/secret.key', gone],
  ['the service’s secret is another one', 'service/secret.key', nonsense],
  ['the service’s lock is damaged', 'service/service.lock', nonsense],
  ['the service’s settings are damaged', 'service/outside.json', nonsense],
  ['the copy on this computer is gone', 'resources.sqlite', gone],
  ['the copy on this computer is no database', 'resources.sqlite', nonsense],
  ['the copy on this computer is damaged inside', 'resources.sqlite', damagedInside],
  ['the settings are gone', 'config.json', gone],
  ['the settings are damaged', 'config.json', nonsense],
  ['the pages’ storage is gone', 'browser', gone],
]);
