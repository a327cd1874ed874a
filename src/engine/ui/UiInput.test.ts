/*
 * Builds single text fields in a headless stage and checks the path of a text from entry to
 * display: which characters a field keeps, how it shows a long line, and how it ends editing when
 * it is hidden. The tests share one world, whose platform plays the part of the HTML field.
 */
import type { Text } from 'pixi.js';
import { beforeAll, expect, it } from 'vitest';
import { makeComponent } from '../testing/component';
import { startHeadless, type World } from '../testing/headless';
import type { InputChild } from './PackageFormat';
import type { UiInput } from './UiInput';

let world: World;

beforeAll(() => {
  world = startHeadless();
});

function field(more: Partial<InputChild> = {}): UiInput {
  return makeComponent({
    children: [{ kind: 'input', name: 'in', x: 0, y: 0, width: 200, height: 30, ...more }],
  }).getChild('in') as UiInput;
}

// The limit of 3 counts code points, so '😀', which is two units in a JavaScript string, uses up
// only one place.
it.each<[string, Partial<InputChild>, string, string]>([
  ['digits only', { restrict: '0-9' }, 'a1b2', '12'],
  ['no white space', { restrict: '^\\s' }, 'a b\tc', 'abc'],
  ['no longer than allowed, counted in characters', { maxLength: 3 }, '漢😀xyz', '漢😀x'],
  ['no markup from players', {}, '[color=#ff0000]x', '[color=#ff0000]x'],
])('takes %s', (_name, more, written, kept) => {
  const input = field(more);
  const events: string[] = [];
  input.on('change', null, () => events.push(input.text));
  expect(input.write(written)).toBe(kept);
  // The filtered result equals the text already kept, so this second call sends no 'change'.
  input.write(written);
  expect(events).toEqual([kept]);
  input.text = written;
  expect(input.text).toBe(kept);
});

it('shows as much of a long line as fits after editing', () => {
  const input = field({ singleLine: true });
  input.text = 'a line that nobody has sent yet '.repeat(3);
  const { text, width } = input.node.children[0] as Text;
  expect([text.at(-1), width <= 200, input.text.length]).toEqual(['…', true, 96]);
});

it('closes the keyboard when its window closes', () => {
  const input = field();
  const events: string[] = [];
  input.on('leave', null, () => events.push('leave'));
  world.click(50, 10);
  expect(input.focused).toBe(true);
  world.platform.editing!.onInput('hello');
  input.parent!.visible = false;
  // Hiding alone closes nothing. The field's frame loop has to run, find the field invisible and
  // close the editor.
  world.advance(200);
  expect([world.platform.editing, input.focused, input.text, events]).toEqual([null, false, 'hello', ['leave']]);
});
