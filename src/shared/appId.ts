/** How Windows and macOS know the program. */
export const APP_ID = 'com.tandrivel.raradi';
