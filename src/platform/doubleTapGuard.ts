/** Only browsers need the double-tap guard, so this module does nothing on a phone. */
export {};
