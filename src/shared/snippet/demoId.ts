/** The tutorial's snippet is never saved; this id tells it from the user's own. */
export const DEMO_ID = -1;
