/*
 * Turns the data of UI packages into objects and registers the functions for this with
 * `setUiFactory` when the module is loaded. A child passes through two stages: its kind or its
 * package item decides the class, then `setup` applies the properties from the parent's data.
 * Components made from a package item are also filled by `construct` before `setup` runs. Values
 * for a component's inside come last, so that they act on children that already exist.
 */
import { withoutRecording } from './drawRow';
import type { ChildData, ComponentChild, ComponentData, ItemData, TextChild } from './PackageFormat';
import { UiButton } from './UiButton';
import { UiComboBox } from './UiComboBox';
import { UiComponent } from './UiComponent';
import { packageText } from './UiConfig';
import { setUiFactory } from './UiFactory';
import { UiGraph } from './UiGraph';
import { UiGroup } from './UiGroup';
import { UiImage } from './UiImage';
import { UiInput } from './UiInput';
import { UiLabel } from './UiLabel';
import { UiList } from './UiList';
import { UiLoader } from './UiLoader';
import { UiMovieClip } from './UiMovieClip';
import type { UiObject } from './UiObject';
import { UiPackage } from './UiPackage';
import { UiProgressBar } from './UiProgressBar';
import { UiRichText } from './UiRichText';
import { UiSlider } from './UiSlider';
import { UiText } from './UiText';
import { UiTree } from './UiTree';

/** Creates a component that is still empty: `construct` adds its children. */
function componentOf(data: ComponentData): UiComponent {
  switch (data.type) {
    case 'label':
      return new UiLabel();
    case 'button':
      return new UiButton();
    case 'progress':
      return new UiProgressBar();
    case 'slider':
      return new UiSlider();
    case 'combo':
      return new UiComboBox();
    // A missing or unknown type gives a plain component.
    default:
      return new UiComponent();
  }
}

function createItem(item: ItemData, pkg: UiPackage): UiObject {
  if (item.kind === 'image') return new UiImage(item, pkg);
  if (item.kind === 'clip') return new UiMovieClip(item, pkg);
  const component = componentOf(item);
  // A component may be built while a list row is drawn. If its first values were recorded as
  // changes of that drawing, the next drawing of the row would undo those it does not set again.
  withoutRecording(() => component.construct(item, pkg));
  return component;
}

/** Creates a child without its properties, which `setup` applies. Null if its package item is missing. */
function element(data: ChildData, pkg: UiPackage): UiObject | null {
  switch (data.kind) {
    case 'text':
      return (data as TextChild).rich ? new UiRichText() : new UiText();
    case 'input':
      return new UiInput();
    case 'loader':
      return new UiLoader();
    case 'graph':
      return new UiGraph();
    case 'group':
      return new UiGroup();
    case 'list':
      return data.tree ? new UiTree() : new UiList();
    default: {
      // The item is built with the package that `find` returns beside it, so an item found in
      // another package does not get the parent's.
      const found = pkg.find(data.src);
      return found ? createItem(found.item, found.pkg) : null;
    }
  }
}

/**
 * Creates a child of a component. The parent's package data can change texts and pages inside a child that is itself a
 * component.
 */
function createChild(data: ChildData, pkg: UiPackage): UiObject | null {
  const object = element(data, pkg);
  if (!object) return null;
  object.setup(data);
  if (data.kind === 'component') {
    const component = object as UiComponent & { instance?(data: ComponentChild): void };
    component.instance?.(data);
    // Pages go before texts, because switching a page can set texts too and would overwrite the
    // ones given here.
    for (const [name, page] of Object.entries(data.pages ?? {})) component.setPage(name, page);
    for (const [name, text] of Object.entries(data.texts ?? {})) {
      const child = component.findChild(name) as UiObject | null;
      // A name without a matching child is skipped.
      if (child) child.text = packageText(text);
    }
  }
  return object;
}

/** From now on UI packages can create objects. */
setUiFactory({
  createChild,
  createItem,
  // The wrapper looks the method up at each call and keeps `UiPackage` as its `this`.
  createByUrl: (url) => UiPackage.createByUrl(url),
  createComponent: componentOf,
});
