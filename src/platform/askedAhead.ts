/**
 * A question that can be asked before anybody needs the answer. The first to take it gets that early answer; whoever
 * comes later asks anew.
 */
export function askedAhead<Answer>(ask: () => Promise<Answer>) {
  let early: Promise<Answer> | null = null;
  return {
    ask(): Promise<Answer> {
      early = ask();
      // Whoever takes it is told.
      early.catch(() => {});
      return early;
    },
    take(): Promise<Answer> {
      const answer = early ?? ask();
      early = null;
      return answer;
    },
  };
}
