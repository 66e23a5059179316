/** The place on home where the month's end will be foretold. */
export function HomeForecastCard() {
  return null;
}
