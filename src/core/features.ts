import type { Reply, RequestName } from '../proto/Proto';
import type { ComPublicData } from './ComPublicData';
import type { GameEventType } from './GameEventType';
import { ManageBasis } from './ManageBasis';
import type { PanelManageIdx } from './PanelManageIdx';

type Hook = () => void;
type AnyHandler = (reply: never) => unknown;

/** Takes the answers (and pushes) of a request; the session finds it by the request's name. */
export const handlers = new Map<RequestName, AnyHandler>();
/** Run at a first login and when the login scene is entered. The login logic knows their order by name. */
export const loginHooks = new Map<string, Hook>();
export const resetHooks = new Map<string, Hook>();

interface Hooks {
  /** The login has been granted, but the server answers nothing yet: what a login asks stands in src/app/loginWaves.ts. */
  receiveLogin?(): void;
  clearData?(): void;
}

/** What a feature's register.ts tells the session. */
export function addHandlers(list: { [N in RequestName]?: (reply: Reply<N>) => unknown }): void {
  for (const [name, handler] of Object.entries(list)) handlers.set(name as RequestName, handler as AnyHandler);
}

/** Classes with `receiveLogin` and `clearData`, or a function that gives the object that has them. */
export function addHooks(list: Record<string, Hooks | (() => Hooks)>): void {
  for (const [name, owner] of Object.entries(list)) {
    // A class carries its hooks as static members; a getter function gives the single object.
    const of = (): Hooks =>
      'receiveLogin' in owner || 'clearData' in owner ? (owner as Hooks) : (owner as () => Hooks)();
    loginHooks.set(name, () => of().receiveLogin?.());
    resetHooks.set(name, () => of().clearData?.());
  }
}

/** What others may ask as `ManageBasis.classes.…` without importing it: each register.ts declares its own. */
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

/** What `getPanelById` gives and what `openPanel` takes, by panel: each register.ts declares its own. */
export interface PanelTypes {}
export type TypesOf<Panels extends readonly PanelKind[]> = {
  [Panel in Panels[number] as Panel['name']]: {
    panel: InstanceType<Panel['_class']>;
    record: Panel extends { record: () => infer Own } ? Own : ComPublicData;
  };
};

/** What events bring their listeners, each a list of arguments: each register.ts declares those that its feature raises. */
export interface EventData {
  // Whatever was kept beside the request.
  [GameEventType.REQUEST_FAILED]: [code: number, errno: number, context?: any];
  [GameEventType.TEXT_ARRIVED]: [place: string, text: unknown];
}

/** The same for reply events that bring something else than the reply, by the name of the request. */
export interface MessageData {}
