const MAX_TAG_LENGTH = 35;

/** What is wrong with a tag. */
export const validateTag = (tag: string): string | undefined => {
  if (!tag) return 'Tag must be at least 1 character.';
  if (tag.length > MAX_TAG_LENGTH) return `Tag cannot exceed ${MAX_TAG_LENGTH} characters.`;
  if (/[^a-z0-9+#.-]/i.test(tag)) return 'Tag can only contain letters, numbers, +, #, -, or .';
  return undefined;
};
