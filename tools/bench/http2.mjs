/** Puts HTTP/2 in front of the preview server, as a real host would. Browsers only speak it with a certificate. */
import { generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { request } from 'node:http';
import { createSecureServer } from 'node:http2';

/** One DER value of fewer than 65,536 bytes. @param {number} tag @param {Buffer[]} parts */
const der = (tag, ...parts) => {
  const body = Buffer.concat(parts);
  const { length } = body;
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255];
  return Buffer.concat([Buffer.from([tag, ...size]), body]);
};
const sequence = (/** @type {Buffer[]} */ ...parts) => der(0x30, ...parts);
const bytes = (/** @type {string} */ hex) => Buffer.from(hex, 'hex');

/** Creates a key for this run only, and a certificate signed with it. */
const selfSigned = () => {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const ecdsaWithSha256 = sequence(der(6, bytes('2a8648ce3d040302')));
  const name = sequence(der(0x31, sequence(der(6, bytes('550403')), der(12, Buffer.from('bench')))));
  const valid = sequence(der(0x17, Buffer.from('200101000000Z')), der(0x17, Buffer.from('491231000000Z')));
  const key = publicKey.export({ type: 'spki', format: 'der' });
  const signed = sequence(der(2, bytes('01')), ecdsaWithSha256, name, valid, name, key);
  const certificate = sequence(signed, ecdsaWithSha256, der(3, bytes('00'), sign('sha256', signed, privateKey)));
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }),
    cert: `-----BEGIN CERTIFICATE-----\n${certificate.toString('base64')}\n-----END CERTIFICATE-----\n`,
  };
};

/** @param {number} port Where the preview server listens. */
export const http2Front = async (port) => {
  const front = createSecureServer({ ...selfSigned(), allowHTTP1: true }, (asked, response) => {
    const headers = Object.fromEntries(Object.entries(asked.headers).filter(([name]) => !name.startsWith(':')));
    const onward = request({ host: '127.0.0.1', port, path: asked.url, method: asked.method, headers }, (answer) => {
      for (const hop of ['connection', 'keep-alive', 'transfer-encoding']) delete answer.headers[hop];
      answer.pipe(response.writeHead(answer.statusCode ?? 502, answer.headers));
    });
    asked.pipe(onward.on('error', () => response.destroy()));
  });
  await once(front.listen(0, '127.0.0.1'), 'listening');
  const address = /** @type {import('node:net').AddressInfo} */ (front.address());
  return { url: `https://127.0.0.1:${address.port}`, close: () => void front.close() };
};
