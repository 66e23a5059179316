export const perfStart = () => Date.now();

export const perfLog = (label: string, start: number) =>
  console.info(`[TandryPerf] ${label} ${Date.now() - start}ms`);

/** Logs how long a task takes, even if it fails. */
export async function timed<Result>(label: string, task: () => Promise<Result>): Promise<Result> {
  const start = perfStart();
  try {
    return await task();
  } finally {
    perfLog(label, start);
  }
}
