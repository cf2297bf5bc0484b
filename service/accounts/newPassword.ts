import { z } from 'zod';

export const newPassword = z
  .string({ error: 'Enter a password.' })
  .min(8, { error: 'A password needs at least 8 characters.' })
  .max(200, { error: 'A password has at most 200 characters.' })
  .regex(/^(?=.*[a-z])(?=.*[A-Z])(?=.*\d)(?=.*[^a-zA-Z\d])/s, {
    error: 'A password needs an upper-case and a lower-case letter, a digit and another character.',
  });
