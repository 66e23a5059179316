/** What a browser needs to tell double taps apart from the start; a phone needs nothing. */
export {};
