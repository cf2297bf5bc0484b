/** Which tags an example may have; each check answers the message to show, or nothing. */
import { appUtils } from '#renderer/ui/appUtils.ts';
import type { TextKey } from '#shared/translationTable.ts';

export const MAX_TAGS = 5;

/** A form keeps its tags in small letters; a filter as they are typed. */
export type TagVariant = 'form' | 'filter';

/** A text, or the key of one. */
export type TagError = { text: string } | { key: TextKey };

const TOO_MANY: TagError = { key: 'resourceCenter.maxTagsError' };
const TAKEN: TagError = { key: 'resourceCenter.tagAlreadyAdded' };

const cleanTag = (tag: string, variant: TagVariant): string =>
  variant === 'form' ? tag.trim().toLowerCase() : tag.trim();

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

const faultOf = (tag: string): TagError | undefined => {
  const text = appUtils.validateTag(tag);
  return text ? { text } : undefined;
};

/** The tags with one more, typed by hand. */
export const addTag = (tags: readonly string[], typed: string, variant: TagVariant): string[] | TagError => {
  const tag = cleanTag(typed, variant);
  const fault = faultOf(tag);
  if (fault) return fault;
  if (tags.length >= MAX_TAGS) return TOO_MANY;
  return tags.some((other) => isSame(other, tag)) ? TAKEN : [...tags, tag];
};

/** The tags after any other change of the list. */
export const checkTags = (changed: readonly string[], variant: TagVariant): string[] | TagError => {
  const cleaned = changed.map((tag) => cleanTag(tag, variant));
  const tags = cleaned.filter((tag, index) => cleaned.findIndex((other) => isSame(other, tag)) === index);
  if (tags.length > MAX_TAGS) return TOO_MANY;
  const fault = tags.map(faultOf).find(Boolean);
  if (fault) return fault;
  return tags.length < cleaned.length ? TAKEN : tags;
};
