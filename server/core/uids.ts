/** The uids of those who live in the world without anybody playing them. */
export const FIRST_COMPUTER_PLAYER = 1001;
/** The first one of a player. */
export const FIRST_UID = 10_001;

export const isComputerPlayer = (uid: number): boolean => uid >= FIRST_COMPUTER_PLAYER && uid < FIRST_UID;

interface Lines {
  everyone: Iterable<{ player: { uid: number } | null }>;
}

/** Of those who play now. */
export const onlineUids = ({ everyone }: Lines): ReadonlySet<number> =>
  new Set([...everyone].flatMap(({ player }) => player?.uid ?? []));
