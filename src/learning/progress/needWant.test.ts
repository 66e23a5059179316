import { classifyNeedWant } from './needWant';

test.each([
  ['medicine', 'need', true],
  ['commute', 'depends', true],
  ['upgrade', 'need', false],
])('checks whether an expense is a need or a want: %s', (id, choice, accepted) => {
  expect(classifyNeedWant(id, choice)).toMatchObject({ accepted, whyVi: expect.stringMatching(/\S/) });
});

test.each([
  ['constructor', 'need'],
  ['medicine', 'maybe'],
])('rejects an unknown practice question or answer: %s', (id, choice) => {
  expect(() => classifyNeedWant(id, choice)).toThrow('Unknown practice choice');
});
