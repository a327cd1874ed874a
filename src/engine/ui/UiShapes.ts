/**
 * What each component of the UI packages holds. The content build writes the members (src/generated/ui.d.ts),
 * so that asking a component for a child that it does not have is a compile error.
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface UiShapes {}

export interface UiShape {
  children: object;
  controllers: string;
  transitions: string;
}
