import { classifyNeedWant } from './needWant';

test.each([
  ['medicine', 'need', true],
  ['commute', 'depends', true],
  ['upgrade', 'need', false],
])('%s as a %s: %s', (id, choice, accepted) => {
  expect(classifyNeedWant(id, choice)).toMatchObject({ accepted, whyVi: expect.stringMatching(/\S/) });
});

test.each([
  ['constructor', 'need'],
  ['medicine', 'maybe'],
])('%s as a %s is no question', (id, choice) => {
  expect(() => classifyNeedWant(id, choice)).toThrow('Unknown practice choice');
});
