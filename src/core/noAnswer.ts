import { Callback } from '../engine/Callback';

/** The `closeHandler` of a question whose left button means "go on": whoever closes it has not answered. */
export const NO_ANSWER = Callback.of(null, () => {});
