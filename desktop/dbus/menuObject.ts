/** Offers a menu on the bus, from which the desktop's panel draws it. */
import type { Menu, MenuItem } from '../menu.ts';
import type { Bus, BusInterface } from './bus.ts';

const NAME = 'com.canonical.dbusmenu';
const ROOT = 0;
/** Several things change at once when somebody signs in, and each renews the menu. */
const KEPT_MENUS = 8;

const DESCRIPTION: BusInterface = {
  name: NAME,
  methods: {
    GetLayout: ['iias', 'u(ia{sv}av)'],
    GetGroupProperties: ['aias', 'a(ia{sv})'],
    GetProperty: ['is', 'v'],
    Event: ['isvu', ''],
    EventGroup: ['a(isvu)', 'ai'],
    AboutToShow: ['i', 'b'],
    AboutToShowGroup: ['ai', 'aiai'],
  },
  properties: { Version: 'u', TextDirection: 's', Status: 's', IconThemePath: 'as' },
  signals: { LayoutUpdated: ['ui'], ItemsPropertiesUpdated: ['a(ia{sv})a(ias)'] },
};

type Variant = [types: string, value: unknown];
type Layout = [id: number, properties: [string, Variant][], children: Variant[]];

const OF_ROOT: [string, Variant][] = [['children-display', ['s', 'submenu']]];

const propertiesOf = (item: MenuItem): [string, Variant][] => {
  if (item.type === 'separator') return [['type', ['s', 'separator']]];
  const properties: [string, Variant][] = [
    // The underline marks an access key there, unless it is doubled.
    ['label', ['s', item.label.replaceAll('_', '__')]],
    ['enabled', ['b', item.enabled ?? true]],
    ['visible', ['b', item.visible ?? true]],
  ];
  if (item.type === 'checkbox') {
    properties.push(['toggle-type', ['s', 'checkmark']], ['toggle-state', ['i', item.checked ? 1 : 0]]);
  }
  if (item.submenu) properties.push(['children-display', ['s', 'submenu']]);
  return properties;
};

export interface MenuObject {
  show(menu: Menu | null): void;
}

export const menuObject = (bus: Bus, path: string): MenuObject => {
  let revision = 1;
  let current: Menu | null = null;
  /** A panel may still show the menu of a moment ago, and its items count as well. */
  let earlier: Menu[] = [];

  const findIn = (menu: Menu | null, id: number) => menu?.find((item) => Number(item.id) === id);
  const find = (id: number) => findIn(current, id);

  const layout = (id: number, properties: [string, Variant][], children: MenuItem[]): Layout => [
    id,
    properties,
    children.map((item) => [
      '(ia{sv}av)',
      layout(Number(item.id), propertiesOf(item), item.submenu?.items ?? []),
    ]),
  ];

  const describe = (id: number): [string, Variant][] | undefined => {
    const item = find(id);
    return id === ROOT ? OF_ROOT : item && propertiesOf(item);
  };

  const press = (id: number, event: string) => {
    if (event !== 'clicked') return;
    const menu = [current, ...earlier].find((one) => findIn(one, id)) ?? null;
    findIn(menu, id)?.click();
  };

  bus.offer(path, DESCRIPTION, {
    Version: 3,
    TextDirection: 'ltr',
    Status: 'normal',
    IconThemePath: [],
    GetLayout(parent: number) {
      const item = find(parent);
      const whole = parent === ROOT || !item;
      const top = whole
        ? layout(ROOT, OF_ROOT, current?.items ?? [])
        : layout(parent, propertiesOf(item), item.submenu?.items ?? []);
      return [revision, top];
    },
    GetGroupProperties: (ids: number[]) =>
      ids.flatMap((id) => {
        const properties = describe(id);
        return properties ? [[id, properties]] : [];
      }),
    GetProperty: (id: number, name: string) => describe(id)?.find(([property]) => property === name)?.[1],
    Event: (id: number, event: string) => press(id, event),
    EventGroup(events: [number, string][]) {
      for (const [id, event] of events) press(id, event);
      return [];
    },
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
  });

  return {
    show(menu) {
      if (current) earlier = [current, ...earlier].slice(0, KEPT_MENUS);
      current = menu;
      revision += 1;
      bus.signal(path, NAME, 'LayoutUpdated', 'ui', [revision, ROOT]);
    },
  };
};
