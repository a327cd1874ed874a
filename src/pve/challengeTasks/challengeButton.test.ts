/*
 * Checks for each kind of challenge button that its reward bubble does not swallow taps. The test
 * builds the real component, clicks inside the bubble and counts how often the button's own
 * listener runs.
 */
import { expect, it } from 'vitest';
import { UiPackage } from '../../engine/ui/UiPackage';
import { root } from '../../engine/ui/UiRoot';
import { startPanels } from '../../ui/framework/testing/panels';
import type { ChallengeButton } from './ChallengeTaskData';

it.each(['Common/btn_challenge', 'Arena/ArenaMain.btn_challenge', 'Arena/Tower.btn_challenge'] as const)(
  'a tap on the rewards above %s counts as a tap on the button',
  (url) => {
    const world = startPanels();
    const button = UiPackage.createComponent(url) as ChallengeButton;
    root.addChild(button);
    button.setXY(300, 300);
    button.setPage('c_bubble', 1);
    // `ChallengeTaskData.showRewards` also makes the list untouchable.
    button.getChild('lis_reward').touchable = false;
    let taps = 0;
    button.onClick(null, () => taps++);
    const bubble = button.getChild('com_bubble');
    // A point 40 pixels from the bubble's right edge at half its height, converted to the stage
    // coordinates for the click.
    const { x, y } = bubble.localToStage(bubble.width - 40, bubble.height / 2);
    world.advance(100);
    world.click(x, y);
    expect(taps).toBe(1);
  },
);
