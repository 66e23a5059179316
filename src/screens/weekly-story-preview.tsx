import { Redirect } from 'expo-router';

export default function WeeklyStoryPreviewRoute() {
  return <Redirect href="/learning-preview" />;
}
