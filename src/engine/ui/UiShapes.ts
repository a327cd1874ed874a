import type { UiObject } from './UiObject';

/**
 * The children, controllers and transitions of each component in the UI packages. The content build writes the members
 * (src/generated/ui.d.ts), so that asking a component for a child that it does not have is a compile error.
 */
export interface UiShapes {}
/** The names of all children in any component, with their types. */
export interface UiNames {}

/** The address of a component, 'Package/Component'. */
export type ComponentName = keyof UiShapes;
/** A component whose children the compiler does not check. */
export type AnyComponent = any;

interface UiShape {
  children: object;
  controllers: string;
  transitions: string;
}

type Known<K> = K extends keyof UiShapes ? (UiShapes[K] extends UiShape ? UiShapes[K] : never) : never;

/**
 * Type of a child if only its name is known. `never` if no component has such a child, which causes a compile error.
 */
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
