import { Redirect } from 'expo-router';

export default function QaOcrCorpusRoute() {
  return <Redirect href="/" />;
}
