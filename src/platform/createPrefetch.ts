/**
 * A question that can be asked before anybody needs the answer. The first to take it gets that early answer, if it is
 * about the same; whoever comes later asks anew.
 */
export function createPrefetch<Answer, About extends string[]>(ask: (...about: About) => Promise<Answer>) {
  let early: { about: string; answer: Promise<Answer> } | null = null;
  return {
    prefetch(...about: About): Promise<Answer> {
      const answer = ask(...about);
      // Whoever takes it is told.
      answer.catch(() => {});
      early = { about: about.join(), answer };
      return answer;
    },
    take(...about: About): Promise<Answer> {
      const known = early;
      early = null;
      return known?.about === about.join() ? known.answer : ask(...about);
    },
  };
}
