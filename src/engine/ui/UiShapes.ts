/**
 * What each component of the UI packages holds. The content build writes the members (src/generated/ui.d.ts),
 * so that asking a component for a child that it does not have is a compile error.
 */
export interface UiShapes {}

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

export type ChildName<K> = [Known<K>] extends [never] ? string : keyof Known<K>['children'] & string;
export type ChildOf<K, N> = [Known<K>] extends [never]
  ? any
  : N extends keyof Known<K>['children']
    ? Known<K>['children'][N]
    : never;
export type ControllerName<K> = [Known<K>] extends [never] ? string : Known<K>['controllers'];
export type TransitionName<K> = [Known<K>] extends [never] ? string : Known<K>['transitions'];
