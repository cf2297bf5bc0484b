import type { Service } from '../service.ts';

export type Query = Readonly<Record<string, string | undefined>>;

/** Who asks, as the access token says: nothing in the request itself can claim another identity. */
export interface Caller {
  accountId: number;
  signInId: string;
}

export interface Call {
  service: Service;
  params: Readonly<Record<string, string>>;
  /** Repeated parameters arrive as one comma list. */
  query: Query;
  body: unknown;
  headers: Readonly<Record<string, string | undefined>>;
  /** The address that the request came from. */
  client: string;
  /** Aborted when the caller hangs up before the answer: for work that takes long. */
  hungUp: AbortSignal;
}

export interface SignedInCall extends Call {
  caller: Caller;
}

export type Access = 'anyone' | 'user' | 'admin';

export interface Route {
  method: string;
  path: string;
  access: Access;
  isLarge?: boolean;
  handle: Handler<SignedInCall>;
}

type Handler<C extends Call> = (call: C) => unknown;

const route = (access: Access, address: string, handle: Handler<SignedInCall>): Route => {
  const [method = '', path = ''] = address.split(' ');
  return { method, path, access, handle };
};

/** Each route is a row such as `user('GET /secured/triggers', ({ service }) => …)`; the answer becomes `data`. */
export const anyone = (address: string, handle: Handler<Call>): Route => route('anyone', address, handle);
export const user = (address: string, handle: Handler<SignedInCall>): Route => route('user', address, handle);
export const admin = (address: string, handle: Handler<SignedInCall>): Route =>
  route('admin', address, handle);

/** Only these two take whole snippets, letters or files: more than a few megabytes. */
export const userLarge: typeof user = (address, handle) => ({ ...user(address, handle), isLarge: true });
export const adminLarge: typeof admin = (address, handle) => ({ ...admin(address, handle), isLarge: true });
