import type { ComponentChild } from './PackageFormat';
import { UiComponent } from './UiComponent';
import { packageText } from './UiConfig';
import type { UiText } from './UiText';

/** A component with a child "title" and a child "icon". */
export class UiLabel<out K extends string = string> extends UiComponent<K> {
  get title(): string {
    return (this.findChild('title') as UiText | null)?.text ?? '';
  }

  set title(value: string) {
    const title = this.findChild('title') as UiText | null;
    if (title) title.text = value;
  }

  override get text(): string {
    return this.title;
  }

  override set text(value: string) {
    this.title = value;
  }

  override get icon(): string {
    return this.findChild('icon')?.icon ?? '';
  }

  override set icon(value: string) {
    const icon = this.findChild('icon');
    if (icon) icon.icon = value;
  }

  get titleColor(): string {
    return (this.findChild('title') as UiText | null)?.color ?? '';
  }

  set titleColor(value: string) {
    const title = this.findChild('title') as UiText | null;
    if (title) title.color = value;
  }

  get titleFontSize(): number {
    return (this.findChild('title') as UiText | null)?.fontSize ?? 0;
  }

  set titleFontSize(value: number) {
    const title = this.findChild('title') as UiText | null;
    if (title) title.fontSize = value;
  }

  override get color(): string {
    return this.titleColor;
  }

  override set color(value: string) {
    this.titleColor = value;
  }

  /** Applies what the parent component's package data sets for this child, such as its title. */
  instance(data: ComponentChild): void {
    if (data.title !== undefined) this.title = packageText(data.title);
    if (data.icon !== undefined) this.icon = data.icon;
    if (data.titleColor) this.titleColor = data.titleColor;
    if (data.titleSize) this.titleFontSize = data.titleSize;
  }
}
