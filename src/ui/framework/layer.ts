import { UiComponent } from '../../engine/ui/UiComponent';

/** Creates an empty component that other code finds by its name. */
export function layer(name: string): UiComponent {
  const component = new UiComponent();
  component.name = name;
  return component;
}
