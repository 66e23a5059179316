import { classifyNeedWant } from './needWant';

test.each([
  ['medicine', 'need', true],
  ['commute', 'depends', true],
  ['upgrade', 'need', false],
])('accepts %s as a %s: %s', (id, choice, accepted) => {
  expect(classifyNeedWant(id, choice)).toMatchObject({ accepted, whyVi: expect.stringMatching(/\S/) });
});

test.each([
  ['constructor', 'need'],
  ['medicine', 'maybe'],
])('rejects the unknown question or choice: %s as a %s', (id, choice) => {
  expect(() => classifyNeedWant(id, choice)).toThrow('Unknown practice choice');
});
