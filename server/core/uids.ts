/** The first uid of a computer player. */
export const FIRST_COMPUTER_PLAYER = 1001;
/** The first uid of a player. */
export const FIRST_UID = 10_001;

export const isComputerPlayer = (uid: number): boolean => uid >= FIRST_COMPUTER_PLAYER && uid < FIRST_UID;

interface Connections {
  everyone: Iterable<{ player: { uid: number } | null }>;
}

/** The uids of all players who are online. */
export const onlineUids = ({ everyone }: Connections): ReadonlySet<number> =>
  new Set([...everyone].flatMap(({ player }) => player?.uid ?? []));
