import { createContext, useContext, useSyncExternalStore } from 'react';
import type { LessonState } from '../coach/lessonState.ts';
import type { Tutorial } from '../coach/tutorial.ts';

export const TutorialContext = createContext<Tutorial | null>(null);

/** The tutorial, for what stands in its dialog. */
export const useTutorial = (): Tutorial => useContext(TutorialContext)!;

export const useLesson = (): LessonState => {
  const { lesson } = useTutorial();
  return useSyncExternalStore(lesson.subscribe, lesson.get);
};
