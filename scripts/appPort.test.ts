import { execFile } from 'node:child_process';
import { type AddressInfo, createServer, type Server } from 'node:net';

let other: Server;
/** Has another program use a port, and gives its number. */
const takePort = () =>
  new Promise<number>((resolve) => {
    other = createServer();
    other.listen(0, 'localhost', () => resolve((other.address() as AddressInfo).port));
  });
afterEach(() => void other.close());

/** What a command prints that asks for its port, and then names it. */
const ask = (usual: number, PORT = '') =>
  new Promise<string>((resolve) => {
    const command = `
      import { appPort, main } from './environment.mjs';
      await main(async () => console.log('port', await appPort(${usual})));`;
    const options = { cwd: __dirname, env: { ...process.env, PORT } };
    execFile(process.execPath, ['--input-type=module', '-e', command], options, (_, out, errors) =>
      resolve(out + errors),
    );
  });

test('the app is at the same port each time, since a browser keeps what was recorded by address', async () => {
  const usual = await takePort();
  other.close();
  expect([await ask(usual), await ask(usual)]).toEqual([`port ${usual}\n`, `port ${usual}\n`]);
  expect(await ask(usual, '0')).toMatch(/^port \d+\n$/);
});

test('when the port is in use or none at all, a sentence says so', async () => {
  const usual = await takePort();
  expect(await ask(usual)).toMatch(
    new RegExp(`^Port ${usual} is in use: this time the app is at port (\\d+), .*\nport \\1\n$`),
  );
  expect(await ask(8090, String(usual))).toMatch(`Port ${usual} is in use: choose another`);
  for (const PORT of ['abc', '70000', '-1']) expect(await ask(8090, PORT)).toMatch(`PORT=${PORT} is no port`);
});
