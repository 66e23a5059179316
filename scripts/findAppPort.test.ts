import { execFile } from 'node:child_process';
import { type AddressInfo, createServer, type Server } from 'node:net';

let otherServer: Server;
/** Starts another server on a free port and returns the port. */
const occupyPort = () =>
  new Promise<number>((resolve) => {
    otherServer = createServer();
    otherServer.listen(0, 'localhost', () => resolve((otherServer.address() as AddressInfo).port));
  });
afterEach(() => void otherServer.close());

/** Runs findAppPort in a separate process and returns the output. */
const runAppPort = (defaultPort: number, PORT = '') =>
  new Promise<string>((resolve) => {
    const command = `
      import { findAppPort, main } from './environment.mjs';
      await main(async () => console.log('port', await findAppPort(${defaultPort})));`;
    const options = { cwd: __dirname, env: { ...process.env, PORT } };
    execFile(process.execPath, ['--input-type=module', '-e', command], options, (_, stdout, stderr) =>
      resolve(stdout + stderr),
    );
  });

test('starts the app on the same port each time', async () => {
  const defaultPort = await occupyPort();
  otherServer.close();
  expect([await runAppPort(defaultPort), await runAppPort(defaultPort)]).toEqual([
    `port ${defaultPort}\n`,
    `port ${defaultPort}\n`,
  ]);
  expect(await runAppPort(defaultPort, '0')).toMatch(/^port \d+\n$/);
});

test('shows an error if the port is not available', async () => {
  const defaultPort = await occupyPort();
  expect(await runAppPort(defaultPort)).toMatch(
    new RegExp(`^Port ${defaultPort} is in use, so the app runs at port (\\d+)\\. .*\nport \\1\n$`),
  );
  expect(await runAppPort(8090, String(defaultPort))).toMatch(
    `Port ${defaultPort} is in use. Choose another`,
  );
  for (const PORT of ['abc', '70000', '-1'])
    expect(await runAppPort(8090, PORT)).toMatch(`PORT=${PORT} is not a valid port`);
});
