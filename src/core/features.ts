import type { Reply, RequestName } from '../proto/Proto';
import type { ComPublicData } from './ComPublicData';
import type { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';
import type { PanelManageIdx } from './PanelManageIdx';

type Hook = () => void;
type AnyHandler = (reply: never) => unknown;

/** Handlers of replies and pushes by the request's name. The session calls them. */
export const handlers = new Map<RequestName, AnyHandler>();
/**
 * Functions that run at the first login (`loginHooks`) and on the return to the login scene (`resetHooks`), by the
 * feature's name. `LoginLogic` has a list of these names that determines the order.
 */
export const loginHooks = new Map<string, Hook>();
export const resetHooks = new Map<string, Hook>();

interface Hooks {
  /**
   * Called when the login has succeeded. The server does not accept requests yet: add the requests of a login to
   * src/app/loginWaves.ts.
   */
  receiveLogin?(): void;
  clearData?(): void;
}

/** Registers a feature's handlers of replies and pushes. Called in the feature's register.ts. */
export function addHandlers(list: { [N in RequestName]?: (reply: Reply<N>) => unknown }): void {
  for (const [name, handler] of Object.entries(list)) handlers.set(name as RequestName, handler as AnyHandler);
}

/** Registers the `receiveLogin` and `clearData` of classes, or of the objects that the given functions return. */
export function addHooks(list: Record<string, Hooks | (() => Hooks)>): void {
  for (const [name, owner] of Object.entries(list)) {
    // A class has the hooks as static members. Any other function returns the object that has them.
    const hooks = (): Hooks =>
      'receiveLogin' in owner || 'clearData' in owner ? (owner as Hooks) : (owner as () => Hooks)();
    loginHooks.set(name, () => hooks().receiveLogin?.());
    resetHooks.set(name, () => hooks().clearData?.());
  }
}

/**
 * Classes that other features use through `ManageBasis.classes` without importing them. Each register.ts declares its
 * own.
 */
export interface FeatureClasses {}
export type Provided<Classes> = { [Name in keyof Classes]: Classes[Name] };

export function provide<Classes extends object>(classes: Classes): Classes {
  Object.assign(ManageBasis.classes, classes);
  return classes;
}

interface PanelKind {
  name: PanelManageIdx;
  _class: new () => object;
  record?: () => ComPublicData;
}

/** Types for `getPanelById` and `openPanel`, by panel id. Each register.ts declares its panels. */
export interface PanelTypes {}
export type TypesOf<Panels extends readonly PanelKind[]> = {
  [Panel in Panels[number] as Panel['name']]: {
    panel: InstanceType<Panel['_class']>;
    record: Panel extends { record: () => infer Own } ? Own : ComPublicData;
  };
};

/** Arguments of each event's listeners. Each register.ts declares the events that its feature raises. */
export interface EventData {
  // `context` is the value that the caller passed to `Requests.send`.
  [GameEventType.REQUEST_FAILED]: [code: number, errno: number, context?: any];
  [GameEventType.TEXT_ARRIVED]: [place: string, text: unknown];
}

/**
 * Some reply events pass other data than the server's reply to their listeners. Types of these data, by the request's
 * name.
 */
export interface MessageData {}
