import type { InstanceDWRoomData } from './rooms';

/** The player's progress in the joint assaults, his room, and the rooms that he can join. */
export class InstanceDWData {
  /** Id of the highest fortress that the player has won. */
  passID = 0;
  /** When the next invitation may be sent to the world chat and to the legion chat, in server seconds. */
  cdWorldTime = 0;
  cdFactionTime = 0;
  /** Remaining assists today, and the fortresses in which the player offers his help. */
  surplusCount = 0;
  surplusInstr: number[] = [];
  /** Hero shown as the enemy, by fortress. */
  mapInstance: Record<number, string> = {};
  ownRoom: InstanceDWRoomData | null = null;
  aryRoom: InstanceDWRoomData[] | null = null;
}
