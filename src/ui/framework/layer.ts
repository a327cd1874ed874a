import { UiComponent } from '../../engine/ui/UiComponent';

/** An empty component that others find by its name. */
export function layer(name: string): UiComponent {
  const component = new UiComponent();
  component.name = name;
  return component;
}
