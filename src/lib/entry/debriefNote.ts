/** How an entry about an appointment begins: with what was said there, and what was recorded since. */
import { journal } from '#lib/data/journal.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { buildDebriefRecordLines, type DebriefRecordLine } from '#lib/health/debrief.ts';
import {
  answersBeyond,
  bringBackInTheRoomAnswers,
  readInTheRoomAnswers,
  type PrepAnswer,
} from '#lib/health/inTheRoomAnswers.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { entryTexts as texts } from './texts.ts';
import type { EntrySaveController } from './entrySaveController.svelte.ts';

/** `resumed`: words that were kept from before count for more. */
export const beginDebrief = async (
  controller: EntrySaveController,
  appointmentId: string,
  resumed: Promise<void>,
) => {
  const begin = (note: string) => {
    controller.begunNote = note;
    controller.draft.note = note;
  };
  if (!controller.draft.note) begin(texts.howDidItGo);
  await controller.prepare(async () => {
    await resumed;
    const lines = await readRecordLines(appointmentId).catch((error: unknown) => {
      console.error('the records since the appointment could not be read', error);
      return [];
    });
    await bringBackInTheRoomAnswers(appointmentId);
    const { draft } = controller;
    const known = draft.answersOf?.appointmentId === appointmentId ? draft.answersOf : null;
    const said = readInTheRoomAnswers(appointmentId);
    // The person may have changed or deleted answers that were put into the note before: those stay as they
    // are.
    const answers = answersBeyond(said, known?.answers ?? []);
    if (controller.isSaved || (known && answers.length === 0)) return;
    draft.answersOf = { appointmentId, answers: said };
    const blocks = answerBlock(answers);
    // Unsaved work that is only a mood has an empty note.
    const isBegun = draft.note === '' || draft.note === texts.howDidItGo;
    if (isBegun) begin([texts.howDidItGo, ...blocks, ...recordBlock(lines)].join('\n\n'));
    else draft.note = [draft.note, ...blocks].join('\n\n');
    // The answers stand nowhere else, and a lock forgets them.
    if (answers.length > 0) controller.keepsUnchanged = true;
  });
};

const readRecordLines = async (appointmentId: string) => {
  const appointment = await journal.appointments.getAppointment(appointmentId);
  if (!appointment) return [];
  const span = [appointment.epochDay, todayEpochDay()] as const;
  return buildDebriefRecordLines(
    ...(await Promise.all([
      referenceData.shows('labResults') ? journal.labs.getResultsInRange(...span) : [],
      referenceData.shows('sideEffects') ? journal.sideEffects.getSideEffectsInRange(...span) : [],
    ])),
  );
};

const answerBlock = (answers: readonly PrepAnswer[]) => {
  const pairs = answers.map(({ question, answer }) => `${question}\n${answer}`);
  return pairs.length > 0 ? [`${texts.yourQuestions}\n${pairs.join('\n\n')}`] : [];
};

const recordBlock = (lines: readonly DebriefRecordLine[]) => {
  const dated = lines.map(({ epochDay, text }) => `${formatDayShort(epochDay)}: ${text}`);
  return dated.length > 0 ? [[texts.sinceLastAppointment, ...dated].join('\n')] : [];
};
