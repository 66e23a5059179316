/** Empty on phones, because only browsers need protection against double taps. */
export {};
