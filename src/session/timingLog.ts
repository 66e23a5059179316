export const perfStart = () => Date.now();

export const perfLog = (label: string, start: number) =>
  console.info(`[TandryPerf] ${label} ${Date.now() - start}ms`);

/** Runs a task, and logs how long it takes. */
export async function timed<Result>(label: string, task: () => Promise<Result>): Promise<Result> {
  const start = perfStart();
  try {
    return await task();
  } finally {
    perfLog(label, start);
  }
}
