/** Whether the journal has locked since the person left the app, and is still locked. */

let locked = false;

export const lockedSinceLeave = () => locked;

export const setLockedSinceLeave = (value: boolean) => {
  locked = value;
};
