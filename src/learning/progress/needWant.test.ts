import { classifyNeedWant } from './needWant';

test.each([
  ['medicine', 'need', true],
  ['commute', 'depends', true],
  ['upgrade', 'need', false],
])('checks the answer to "Is this expense a need?": %s, %s → %s', (id, choice, accepted) => {
  expect(classifyNeedWant(id, choice)).toMatchObject({ accepted, whyVi: expect.stringMatching(/\S/) });
});

test.each([
  ['constructor', 'need'],
  ['medicine', 'maybe'],
])('rejects an unknown practice answer: "%s", "%s"', (id, choice) => {
  expect(() => classifyNeedWant(id, choice)).toThrow('Unknown practice choice');
});
