/** Tells which controls of a screen are used, where a screen wants to know. */
import { useEffect, useEffectEvent } from 'react';
import { windowBridge } from '../bridge.ts';
import { track } from './productTelemetry.ts';

const CLICK_THROTTLE_MS = 250;
const MAX_CLICKS_PER_MOUNT = 200;
const CLICK_LABEL_MAX = 60;

const INTERACTIVE_SELECTOR = [
  ...['button', 'a[href]', 'input', 'select', 'textarea', 'label', 'summary', '[data-track]'],
  ...['button', 'checkbox', 'switch', 'tab', 'menuitem', 'option', 'link'].map((role) => `[role="${role}"]`),
].join(',');

export interface ClickDescription {
  target: string;
  tag: string;
  role: string | null;
  interactive: boolean;
  disabled: boolean;
}

const labelOf = (element: Element, tag: string): string => {
  const named = element.getAttribute('data-track') || element.getAttribute('aria-label');
  if (named) return named;
  if (['input', 'textarea', 'select'].includes(tag)) {
    const kind = tag === 'input' ? element.getAttribute('type') || 'text' : tag;
    const placeholder = element.getAttribute('placeholder');
    return placeholder ? `${kind}: ${placeholder}` : kind;
  }
  return element.textContent?.trim() || element.getAttribute('title') || '';
};

/** The framework's own class names say nothing. */
const ownClassOf = (element: Element) =>
  typeof element.className === 'string'
    ? element.className.split(/\s+/).find((name) => name && !/^(Mui|css-)/.test(name))
    : undefined;

export const describeClick = (node: Node | null): ClickDescription | null => {
  try {
    const clicked = node instanceof Element ? node : (node?.parentElement ?? null);
    if (!clicked) return null;
    const control = clicked.closest(INTERACTIVE_SELECTOR);
    const element = control ?? clicked;
    const tag = element.tagName.toLowerCase();
    const own = ownClassOf(element);
    const label = control ? labelOf(control, tag) : own && `.${own}`;
    return {
      target: (label ?? '').replaceAll(/\s+/g, ' ').trim().slice(0, CLICK_LABEL_MAX) || tag,
      tag,
      role: element.getAttribute('role'),
      interactive: control !== null,
      disabled:
        control !== null &&
        ((control as HTMLButtonElement).disabled === true ||
          control.getAttribute('aria-disabled') === 'true'),
    };
  } catch {
    return null;
  }
};

interface ClickTelemetry {
  enabled: boolean;
  /** Clicks elsewhere are nobody's business. */
  getRoot(): Element | null;
  event: string;
  props?: Record<string, unknown> | (() => Record<string, unknown>);
}

export const useClickTelemetry = ({ enabled, getRoot, event, props }: ClickTelemetry): void => {
  const propsNow = useEffectEvent(() => (typeof props === 'function' ? props() : props));
  const rootNow = useEffectEvent(getRoot);
  useEffect(() => {
    if (!enabled) return undefined;
    let sentAt = 0;
    let sent = 0;
    const onClick = ({ target }: MouseEvent) => {
      try {
        if (!(target instanceof Node) || !rootNow()?.contains(target)) return;
        if (Date.now() - sentAt < CLICK_THROTTLE_MS || sent >= MAX_CLICKS_PER_MOUNT) return;
        const click = describeClick(target);
        if (!click) return;
        sentAt = Date.now();
        sent += 1;
        track(event, { ...propsNow(), ...click, platform: windowBridge()?.platform ?? 'unknown' });
      } catch {
        // The click itself goes on.
      }
    };
    // In the capture phase, before any control can stop the click.
    document.addEventListener('click', onClick, true);
    return () => document.removeEventListener('click', onClick, true);
  }, [enabled, event]);
};
