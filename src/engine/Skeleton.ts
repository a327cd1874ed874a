import { Container, Sprite } from 'pixi.js';
import type { Callback } from './Callback';
import { easeByName } from './Ease';
import { EventDispatcher } from './EventDispatcher';
import type { BoneProperty, SkeletonAnimation, SkeletonTrack } from './SkeletonFormat';
import { SkeletonTemplate } from './SkeletonTemplate';
import { report } from './report';
import { stage } from './Stage';

/** Value used instead of a time: labels at time 0 are sent too. */
const BEFORE_START = -1;
const DEFAULT_POSE: Record<BoneProperty, number> = { x: 0, y: 0, rotation: 0, scaleX: 1, scaleY: 1, alpha: 1 };

/**
 * An animated picture whose parts move on bones, such as a hero. Events: 'stopped' at the end of every cycle, 'label'
 * (name) when a label is reached. After `load`, the first animation plays endlessly.
 */
export class Skeleton extends Container {
  readonly events = new EventDispatcher();
  playbackRate = 1;
  template: SkeletonTemplate | null = null;

  private bones = new Map<string, Container>();
  private animation: SkeletonAnimation | null = null;
  private time = 0;
  private loop = true;
  private moving = false;

  constructor(template?: SkeletonTemplate) {
    super();
    this.on('added', this.updateTicking, this);
    this.on('removed', this.updateTicking, this);
    if (template) this.build(template);
  }

  /** Loads a skeleton file and plays its first animation. Loading another file meanwhile replaces this one. */
  load(url: string, complete?: Callback, error?: Callback): void {
    const template = new SkeletonTemplate();
    this.template = template;
    const isStillWanted = () => this.template === template && !this.destroyed;
    template.once('complete', this, () => {
      if (!isStillWanted()) return;
      this.build(template);
      this.play(0, true);
      complete?.runWith(this);
    });
    template.once('error', this, () => isStillWanted() && error?.run());
    template.load(url);
  }

  get ready(): boolean {
    return this.bones.size > 0;
  }

  get animationName(): string {
    return this.animation?.name ?? '';
  }

  get playing(): boolean {
    return this.moving;
  }

  /**
   * Plays an animation by its name or its index in the file; returns false if there is none. Without `loop`, the last
   * pose stays visible.
   */
  play(what: string | number, loop = true): boolean {
    const animations = this.template?.file?.animations ?? [];
    const animation = typeof what === 'number' ? animations[what] : animations.find((one) => one.name === what);
    if (!this.ready) return false;
    if (!animation) {
      report(`${this.template?.url} has no animation "${what}"`);
      return false;
    }
    this.reset();
    this.animation = animation;
    this.loop = loop;
    this.time = 0;
    this.moving = true;
    this.pose();
    // Sends the labels at time 0, which `update` would miss.
    this.sendLabels(BEFORE_START, 0);
    this.updateTicking();
    return true;
  }

  /** Shows the first pose of an animation without playing it. */
  showPose(what: string | number = 0): boolean {
    const shown = this.play(what, false);
    this.pause();
    return shown;
  }

  /** Shows the last pose of an animation without playing it. */
  showLastPose(what: string | number): boolean {
    const shown = this.showPose(what);
    if (!shown) return false;
    this.time = this.animation!.duration;
    this.pose();
    return true;
  }

  /** Stops in the current pose; `resume` continues the animation. */
  pause(): void {
    this.moving = false;
    this.updateTicking();
  }

  resume(): void {
    this.moving = this.animation !== null;
    this.updateTicking();
  }

  /** Ends the animation in the current pose; `resume` cannot continue it. */
  stop(): void {
    this.pause();
    this.animation = null;
  }

  /** Called every frame: moves the bones to where the animation has them after `elapsed` more milliseconds. */
  update(elapsed: number): void {
    const { animation } = this;
    // Endless animations pause while their window is closed, and so not on the stage.
    if (!animation || (this.loop && !stage.holds(this))) return;
    const before = this.time;
    this.time += elapsed * this.playbackRate;
    if (this.time < animation.duration) {
      this.pose();
      this.sendLabels(before, this.time);
    } else this.endCycle(animation, before);
  }

  /**
   * The animation has reached its end: begins it again, or stops in its last pose. Reports the labels that lie between
   * `before`, the time of the last frame, and now.
   */
  private endCycle(animation: SkeletonAnimation, before: number): void {
    const { duration } = animation;
    if (this.loop) {
      this.time = duration > 0 ? this.time % duration : 0;
    } else {
      this.time = duration;
      this.pause();
    }
    this.pose();
    // Labels are named moments of the animation, such as that of a blow.
    this.sendLabels(before, duration);
    this.events.event('stopped', this);
    // A listener of 'stopped' may have started another animation.
    const hasBegunAgain = this.loop && this.animation === animation;
    // The new cycle has already reached `time`.
    if (hasBegunAgain) this.sendLabels(BEFORE_START, this.time);
  }

  override destroy(): void {
    if (this.destroyed) return;
    stage.removeTicking(this);
    this.events.offAll();
    this.template = null;
    this.bones.clear();
    super.destroy({ children: true });
  }

  private updateTicking(): void {
    if (this.moving && this.parent) stage.addTicking(this);
    else stage.removeTicking(this);
  }

  /** Creates a node for each bone, with the bone's picture if it has one, in place of the earlier nodes. */
  private build(template: SkeletonTemplate): void {
    for (const child of this.removeChildren()) child.destroy({ children: true });
    this.template = template;
    this.bones = new Map();
    for (const bone of template.file?.bones ?? []) {
      const node = new Container({ label: bone.name });
      if (bone.piece) {
        const { pivotX = 0.5, pivotY = 0.5 } = template.file!.pieces[bone.piece] ?? {};
        node.addChild(new Sprite({ texture: template.piece(bone.piece), anchor: { x: pivotX, y: pivotY } }));
      }
      (this.bones.get(bone.parent ?? '') ?? this).addChild(node);
      this.bones.set(bone.name, node);
    }
    this.reset();
  }

  /** Moves all bones to where the file has them before any animation. */
  private reset(): void {
    for (const bone of this.template?.file?.bones ?? []) {
      const node = this.bones.get(bone.name)!;
      for (const property of Object.keys(DEFAULT_POSE) as BoneProperty[])
        set(node, property, bone[property] ?? DEFAULT_POSE[property]);
    }
  }

  /** Moves the bones to where the animation has them at the current time. */
  private pose(): void {
    for (const track of this.animation?.tracks ?? []) {
      const node = this.bones.get(track.bone);
      if (node) set(node, track.property, valueAt(track, this.time));
    }
  }

  /** Sends an event for each label between two times of the animation. */
  private sendLabels(after: number, until: number): void {
    for (const label of this.animation?.labels ?? [])
      if (label.time > after && label.time <= until) this.events.event('label', label.name);
  }
}

function set(node: Container, property: BoneProperty, value: number): void {
  if (property === 'rotation') node.angle = value;
  else if (property === 'scaleX') node.scale.x = value;
  else if (property === 'scaleY') node.scale.y = value;
  else node[property] = value;
}

/** The value of a bone's property at `time`: between the values of the last key before it and the first key after it. */
function valueAt({ keys }: SkeletonTrack, time: number): number {
  let next = 0;
  while (next < keys.length && keys[next][0] <= time) next++;
  if (next === 0) return keys[0]?.[1] ?? 0;
  const [lastTime, lastValue, ease] = keys[next - 1];
  if (next === keys.length) return lastValue;
  const [nextTime, nextValue] = keys[next];
  return lastValue + (nextValue - lastValue) * easeByName(ease)((time - lastTime) / (nextTime - lastTime));
}
