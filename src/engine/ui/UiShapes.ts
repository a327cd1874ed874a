import type { UiObject } from './UiObject';

/**
 * What each component of the UI packages holds. The content build writes the members (src/generated/ui.d.ts),
 * so that asking a component for a child that it does not have is a compile error.
 */
export interface UiShapes {}
/** Every child's name that stands in some component, with what it is there. */
export interface UiNames {}

/** The address of a component, 'Package/Component'. */
export type ComponentName = keyof UiShapes;
/** Some component: its children are not checked. */
export type AnyComponent = any;

interface UiShape {
  children: object;
  controllers: string;
  transitions: string;
}

type Known<K> = K extends keyof UiShapes ? (UiShapes[K] extends UiShape ? UiShapes[K] : never) : never;

/** What a name means in a component that is not known before: nothing if no component has such a child. */
export type NamedChild<N extends string> =
  UiNames extends Record<N, infer Child> ? Child : {} extends Record<N, 1> ? UiObject : never;

export type ChildName<K> = [Known<K>] extends [never] ? string : keyof Known<K>['children'] & string;
export type ChildOf<K, N extends string> = [Known<K>] extends [never]
  ? NamedChild<N>
  : N extends keyof Known<K>['children']
    ? Known<K>['children'][N]
    : never;
export type ControllerName<K> = [Known<K>] extends [never] ? string : Known<K>['controllers'];
export type TransitionName<K> = [Known<K>] extends [never] ? string : Known<K>['transitions'];
