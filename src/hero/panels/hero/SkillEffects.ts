import type { UiMovieClip } from '../../../engine/ui/UiMovieClip';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { type SkillSlot } from '../shared/skillCell';

/** Level-up effects that play over the skills of a hero. Each skill keeps its own animations. */
export class SkillEffects {
  /** Animations by the position of the skill and their name. */
  private readonly effects = new Map<string, UiMovieClip>();

  /** Plays an effect over the slot of the skill at the position `place`. */
  playEffect(slot: SkillSlot, place: number, effect: 'skill1' | 'skill10'): void {
    const key = `${place}${effect}`;
    let clip = this.effects.get(key);
    if (!clip) {
      const created = UiPackage.create('UIAni', `ani_${effect}`) as UiMovieClip | null;
      if (!created) return;
      clip = created;
      clip.touchable = false;
      // A child of the slot with the name of the effect marks its place.
      const { x, y } = slot.getChild(effect);
      clip.setXY(x - clip.width / 2, y - clip.height / 2);
      this.effects.set(key, clip);
    }
    slot.addChild(clip);
    clip.playOnce();
  }

  hideEffects(): void {
    for (const clip of this.effects.values()) clip.visible = false;
  }
}
