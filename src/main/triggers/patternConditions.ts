/** Where a trigger may fire: in which applications, fields, scripts and layouts. */
export interface PatternConditions {
  apps?: { id: string; titleIncludes?: string }[];
  appsMode?: 'include' | 'exclude';
  fieldClasses?: string[];
  scripts?: string[];
  layouts?: string[];
  direction?: string;
}

export interface ActivationContext {
  appId?: string;
  appTitle?: string;
  fieldClass?: string;
  script?: string;
  layout?: string;
  direction?: string;
}

const listed = (list: string[] | undefined, value: string | undefined) =>
  !list?.length || (value !== undefined && list.includes(value));

const appsAllow = ({ apps, appsMode }: PatternConditions, { appId, appTitle = '' }: ActivationContext) => {
  if (!apps?.length) return true;
  const hit = apps.some(
    ({ id, titleIncludes }) =>
      appId === id && (!titleIncludes || appTitle.toLowerCase().includes(titleIncludes.toLowerCase())),
  );
  return hit === (appsMode !== 'exclude');
};

export const conditionsMatch = (
  conditions: PatternConditions | undefined,
  context: ActivationContext,
): boolean =>
  !conditions ||
  (appsAllow(conditions, context) &&
    listed(conditions.fieldClasses, context.fieldClass) &&
    listed(conditions.scripts, context.script) &&
    listed(conditions.layouts, context.layout) &&
    (!conditions.direction || conditions.direction === context.direction));
